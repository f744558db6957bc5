/**
 * Strings that every control must display without layout problems: empty, very long, unbreakable,
 * with emoji, and right-to-left.
 */
export const EDGE_CASE_TEXTS = [
  "",
  "Text that goes on and on. ".repeat(20),
  "Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunter",
  "👩‍👩‍👧‍👦🏳️‍🌈 Family",
  "الكتابة بالصوت أسرع من الكتابة باليد",
];
