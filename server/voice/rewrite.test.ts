import { expect, it } from "vitest";
import { rewriteText } from "./rewrite";

const LIST = "To buy:\n1. milk\n2. bread\nThanks";

it.each([
  ["make it upper case", "Hello you", "HELLO YOU"],
  ["please write the text in all small letters", "Hello You", "hello you"],
  ["make this shorter", "One. Two! Three?", "One. Two!"],
  ["shorten it", "It was really very late.", "It was late."],
  ["replace ten with twenty", "Ten of ten, often.", "Twenty of twenty, often."],
  ["change the car to a bus", "The car is here.", "A bus is here."],
  ["remove late", "Too late. Late again", "Too. again"],
  ["add eggs to the shopping list", LIST, "To buy:\n1. milk\n2. bread\n3. eggs\nThanks"],
  ["add eggs", "- milk", "- milk\n- eggs"],
  ["add eggs", "1. Milk", "1. Milk\n2. Eggs"],
  ["turn it into a list", "milk, bread and sand.", "- milk\n- bread\n- sand"],
  ["replace cats with dogs", "No such word.", null],
  ["add eggs", "No list.", null],
  ["make it more friendly", "Hello", null],
])(
  'applying the spoken instruction "%s" to the text %j returns %j',
  (instruction, text, result) => {
    expect(rewriteText(instruction.split(" "), text)).toBe(result);
  },
);
