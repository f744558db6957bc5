import fc from "fast-check";
import { LINKS } from "./links";
import type { Step } from "./Visitor";

const part = fc.integer({ min: 0, max: 100 });
export const step = fc.oneof(
  {
    weight: 8,
    arbitrary: fc.record({
      does: fc.constant("press"),
      which: fc.nat(999),
      how: fc.constantFrom("with a finger", "twice", "without a finger", "by a key"),
    }),
  },
  {
    weight: 3,
    arbitrary: fc.record({ does: fc.constant("follow"), link: fc.constantFrom(...LINKS.keys()) }),
  },
  { weight: 2, arbitrary: fc.record({ does: fc.constant("go back") }) },
  {
    weight: 2,
    arbitrary: fc.record({
      does: fc.constant("swipe"),
      from: fc.tuple(part, part),
      to: fc.tuple(part, part),
    }),
  },
  {
    weight: 1,
    arbitrary: fc.record({ does: fc.constant("look at"), app: fc.constantFrom("notes", "home") }),
  },
  {
    weight: 1,
    arbitrary: fc.record({
      does: fc.constant("have"),
      network: fc.constantFrom("none", "slow", "good"),
    }),
  },
) as fc.Arbitrary<Step>;
