import { expect, it } from "vitest";
import { getAllInputMethods } from "../../../../input-methods/inputMethods";
import { findMenuItemIndex, getMenuLayout } from "../overlays/menuLayout";
import { buildKeyCells } from "./buildKeyCells";
import { findCellAt } from "./findCellAt";

/** Widths of a very narrow phone and a typical one, in points. */
const KEYBOARD_WIDTHS = [320, 400];

const MIN_KEY_WIDTH = 22;

it.each(KEYBOARD_WIDTHS)(
  "every key is wide enough to tap and responds to touches at its center (screen width %i pt)",
  (width) => {
    for (const { id, layout } of getAllInputMethods()) {
      for (const [viewName, view] of Object.entries(layout.views)) {
        const cells = buildKeyCells(view, { width, height: 216 });
        for (const cell of cells) {
          if (cell.key.type === "spacer") continue;
          const { x, y, width: keyWidth, height } = cell.layout;
          const description = `${id} ${viewName} ${cell.key.label || cell.key.type}`;
          expect(keyWidth, description).toBeGreaterThanOrEqual(MIN_KEY_WIDTH);
          expect(x + keyWidth, description).toBeLessThanOrEqual(width);
          expect(findCellAt(cells, { x: x + keyWidth / 2, y: y + height / 2 }), description).toBe(
            cell,
          );
        }
      }
    }
  },
);

it.each(KEYBOARD_WIDTHS)(
  "every item of a long-press menu can be selected (screen width %i pt)",
  (width) => {
    for (const { id, layout } of getAllInputMethods()) {
      for (const view of Object.values(layout.views)) {
        for (const { key, layout: keyLayout } of buildKeyCells(view, { width, height: 216 })) {
          for (const value of new Set([key.value, key.uppercaseValue])) {
            const items = view.longPress?.[value] ?? [];
            const menu = getMenuLayout(keyLayout, items.length, width);
            const reachedItems = Array.from({ length: width }, (_, x) =>
              findMenuItemIndex(keyLayout, items.length, width, x),
            );
            if (items.length === 0) continue;
            expect(menu.slotWidth, `${id} ${value}`).toBeGreaterThanOrEqual(MIN_KEY_WIDTH);
            expect(new Set(reachedItems).size, `${id} ${value}`).toBe(items.length);
          }
        }
      }
    }
  },
);
