import fc from "fast-check";
import { storm } from "../../phone/testing/storm";
import { startPhone } from "../PhoneInBrowser";
import { step } from "./steps";
import { Visitor } from "./Visitor";

/** Of one walk; each begins on another phone. */
const STEPS = 50;

storm("a visitor finds every page whole, true and open at both ends", { all: 80, share: 2 }, () =>
  fc.asyncProperty(fc.array(step, { maxLength: STEPS, size: "max" }), async (steps) => {
    const phone = await startPhone({ computerMicrophone: false });
    try {
      await Visitor.walk(phone, steps);
    } finally {
      await phone.close();
    }
  }),
);
