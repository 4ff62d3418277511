var searchData=
[
  ['hyxtalvex_0',['HyxTalvex',['../md_README.html',1,'']]]
];
