import { expect, it } from "vitest";
import { decodePacket, encodePacket } from "./packet";

it.each([
  { value: [1, "two", null] },
  { value: new Uint8Array([1, 2, 3]), rest: [new Uint8Array([4])] },
  { value: new Uint8Array() },
])("decodePacket restores a message that was encoded with encodePacket: %j", (message) => {
  expect(decodePacket(encodePacket(message))).toEqual(message);
});
