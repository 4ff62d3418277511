var searchData=
[
  ['a_20guide_20to_20hyxtalvex_0',['A guide to HyxTalvex',['../md_GUIDE.html',1,'']]]
];
