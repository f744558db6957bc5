import fc from "fast-check";
import { SCREEN_TITLE_KEYS_BY_LINK } from "./links";
import type { UserAction } from "./RandomUser";

const percentArbitrary = fc.integer({ min: 0, max: 100 });
export const userActionArbitrary = fc.oneof(
  {
    weight: 8,
    arbitrary: fc.record({
      type: fc.constant("press"),
      controlIndex: fc.nat(999),
      pressMethod: fc.constantFrom(
        "with a finger",
        "with a double tap",
        "with a screen reader",
        "with the Enter key",
      ),
    }),
  },
  {
    weight: 3,
    arbitrary: fc.record({
      type: fc.constant("follow link"),
      link: fc.constantFrom(...SCREEN_TITLE_KEYS_BY_LINK.keys()),
    }),
  },
  { weight: 2, arbitrary: fc.record({ type: fc.constant("go back") }) },
  {
    weight: 2,
    arbitrary: fc.record({
      type: fc.constant("swipe"),
      from: fc.tuple(percentArbitrary, percentArbitrary),
      to: fc.tuple(percentArbitrary, percentArbitrary),
    }),
  },
  {
    weight: 1,
    arbitrary: fc.record({
      type: fc.constant("switch app"),
      app: fc.constantFrom("notes", "home"),
    }),
  },
  {
    weight: 1,
    arbitrary: fc.record({
      type: fc.constant("set network"),
      network: fc.constantFrom("none", "slow", "good"),
    }),
  },
) as fc.Arbitrary<UserAction>;
