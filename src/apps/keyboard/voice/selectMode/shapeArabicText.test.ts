import { expect, it } from "vitest";
import { shapeArabicText } from "./shapeArabicText";

it.each([
  ["ترجم", "ﺗﺮﺟﻢ"],
  ["أفلت للبدء", "ﺃﻓﻠﺖ ﻟﻠﺒﺪﺀ"],
  ["کریں، إلا على", "ﮐﺮﯾﮟ، ﺇﻻ ﻋﻠﻰ"],
  ["Translate", "Translate"],
])("gives each letter of %s the shape that joins it to its neighbours", (text, shapedText) => {
  expect(shapeArabicText(text)).toBe(shapedText);
});
