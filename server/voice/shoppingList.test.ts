import { expect, it } from "vitest";
import { formatShoppingList } from "./shoppingList";

it.each([
  ["here is the shopping list milk bread", "Here's the shopping list:\n1. Milk\n2. Bread"],
  [
    "hello anna here's my shopping list white rice no brown rice and eggs thank you",
    "Hello Anna,\n\nHere's my shopping list:\n1. Brown rice\n2. Eggs\n\nThank you.",
  ],
  ["here's my shopping list", null],
  ["hello anna i have lost my shopping list", null],
])("formatShoppingList(%j) returns %j", (words, text) => {
  expect(formatShoppingList(words)).toBe(text);
});
