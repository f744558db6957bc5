/**
 * What the apps ask of the language itself, and engines differ in. The Android
 * build runs this in a phone's engine and in Node's, which must answer alike. What
 * phones have of `Intl` is no part of that engine.
 */
import { syllableChips } from "../../src/apps/keyboard/typing/composer/syllableChips";
import { joinLetters } from "../../src/apps/keyboard/voice/selectMode/joinLetters";
import { cleanMarkdownText } from "../../src/foundation/text/cleanMarkdownText";
import { stringIsVersionLessThan } from "../../src/foundation/text/stringIsVersionLessThan";
import { CursorMoverParser } from "../../src/keyboard-engine/host/CursorMoverParser";
import { joinedWith } from "../../src/keyboard-engine/host/textModifierService";
import { aesJsonDecrypt, aesJsonEncrypt } from "../../src/services/api/aesJson";
import { sha1Encrypt } from "../../src/services/api/sha1Encrypt";
import { decodeText } from "../../src/services/debugLog/decodeText";

declare const print: (line: string) => void;

const DAY = new Date(2026, 0, 7, 21, 5);
const sealed = aesJsonEncrypt({ name: "Ärger 🦊" }, "key", new Uint8Array(12));

const ANSWERS = {
  date: [DAY.toDateString(), new Date(DAY.toISOString()).getTime() === +DAY],
  order: syllableChips("ni|hao|zhuang|shi|a|ba"),
  characters: ["👩‍👩‍👧🇩🇪é", "e\u0301o\u0308", "👍🏽x"].map((text) =>
    new CursorMoverParser().parseCountFromText(text),
  ),
  letters: joinLetters("إلا ترجمه"),
  expressions: [
    cleanMarkdownText("# Title\n\n- **one**\n- `two`\n\n[three](https://example.com)"),
    joinedWith("I like", "apples"),
    stringIsVersionLessThan("1.9.0", "1.10.0"),
  ],
  bytes: [sealed, aesJsonDecrypt(sealed, "key"), decodeText(new Uint8Array([0xc3, 0x84, 0x41]))],
  signature: sha1Encrypt("1700000000000:0.1.0:/ws", "key"),
};

for (const [subject, answer] of Object.entries(ANSWERS)) {
  print(`${subject}: ${JSON.stringify(answer)}`);
}
