import fc from "fast-check";
import { storm } from "../../phone/testing/storm";
import { startPhone } from "../PhoneInBrowser";
import { step } from "./steps";
import { Visitor } from "./Visitor";

/** Of one walk; each begins on another phone. */
const STEPS = 50;

const screen = fc.constantFrom({ width: 400, height: 880 }, { width: 320, height: 640 });

storm("a visitor finds every page whole, true and open at both ends", { all: 80, share: 2 }, () =>
  fc.asyncProperty(
    screen,
    fc.array(step, { maxLength: STEPS, size: "max" }),
    async (screen, steps) => {
      const phone = await startPhone({ computerMicrophone: false, screen });
      try {
        // The apps read the screen's size when they start.
        await phone.page.reload();
        await phone.page.evaluate(() => window.phone.ready);
        await Visitor.walk(phone, steps);
      } finally {
        await phone.close();
      }
    },
  ),
);
