/**
 * Texts that every control must display without layout problems: empty, very long, without a place
 * for a line break, with emoji, and from right to left.
 */
export const EDGE_CASE_TEXTS = [
  "",
  "Text that goes on and on. ".repeat(20),
  "Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunter",
  "👩‍👩‍👧‍👦🏳️‍🌈 Family",
  "الكتابة بالصوت أسرع من الكتابة باليد",
];
