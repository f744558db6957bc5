import { expect, it } from "vitest";
import { shapeArabicText } from "./shapeArabicText";

it.each([
  ["ترجم", "ﺗﺮﺟﻢ"],
  ["أفلت للبدء", "ﺃﻓﻠﺖ ﻟﻠﺒﺪﺀ"],
  ["کریں، إلا على", "ﮐﺮﯾﮟ، ﺇﻻ ﻋﻠﻰ"],
  ["Translate", "Translate"],
])('replaces the Arabic letters in "%s" with their joined forms', (text, shapedText) => {
  expect(shapeArabicText(text)).toBe(shapedText);
});
