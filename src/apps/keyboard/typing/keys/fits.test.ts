import { expect, it } from "vitest";
import { getAllInputMethods } from "../../../../input-methods/inputMethods";
import { findMenuItem, layOutMenu } from "../overlays/menuLayout";
import { buildCells } from "./buildCells";
import { findCell } from "./findCell";

/** The narrowest phone, and a usual one. */
const ROOMS = [320, 400];

const SMALLEST_KEY = 22;

it.each(ROOMS)("every key of every view can be hit on a phone %i points wide", (width) => {
  for (const { id, layout } of getAllInputMethods()) {
    for (const [name, view] of Object.entries(layout.views)) {
      const cells = buildCells(view, { width, height: 216 });
      for (const cell of cells) {
        if (cell.key.type === "spacer") continue;
        const { x, y, width: keyWidth, height } = cell.layout;
        const what = `${id} ${name} ${cell.key.label || cell.key.type}`;
        expect(keyWidth, what).toBeGreaterThanOrEqual(SMALLEST_KEY);
        expect(x + keyWidth, what).toBeLessThanOrEqual(width);
        expect(findCell(cells, { x: x + keyWidth / 2, y: y + height / 2 }), what).toBe(cell);
      }
    }
  }
});

it.each(ROOMS)("a finger reaches every item of every menu, %i points wide", (width) => {
  for (const { id, layout } of getAllInputMethods()) {
    for (const view of Object.values(layout.views)) {
      for (const { key, layout: place } of buildCells(view, { width, height: 216 })) {
        for (const value of new Set([key.value, key.uppercaseValue])) {
          const items = view.longPress?.[value] ?? [];
          const menu = layOutMenu(place, items.length, width);
          const reached = Array.from({ length: width }, (_, x) =>
            findMenuItem(place, items.length, width, x),
          );
          if (items.length === 0) continue;
          expect(menu.slotWidth, `${id} ${value}`).toBeGreaterThanOrEqual(SMALLEST_KEY);
          expect(new Set(reached).size, `${id} ${value}`).toBe(items.length);
        }
      }
    }
  }
});
