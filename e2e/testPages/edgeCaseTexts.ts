/** What a control must bear: words that wrap, words that cannot, and no word at all. */
export const EDGE_CASE_TEXTS = [
  "",
  "Text that goes on and on. ".repeat(20),
  "Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunter",
  "👩‍👩‍👧‍👦🏳️‍🌈 Family",
  "الكتابة بالصوت أسرع من الكتابة باليد",
];
