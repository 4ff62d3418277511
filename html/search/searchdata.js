var indexSectionsWithContent =
{
  0: "ah",
  1: "ah"
};

var indexSectionNames =
{
  0: "all",
  1: "pages"
};

var indexSectionLabels =
{
  0: "All",
  1: "Pages"
};

