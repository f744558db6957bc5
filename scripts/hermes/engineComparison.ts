/**
 * Calls functions of the apps whose results depend on the JavaScript engine. The Android build runs
 * this script in Hermes and in Node, and compares the output. `Intl` can't be compared, because the
 * Hermes command-line tool doesn't have it.
 */
import { parseSyllables } from "../../src/apps/keyboard/typing/composer/parseSyllables";
import { shapeArabicText } from "../../src/apps/keyboard/voice/selectMode/shapeArabicText";
import { cleanMarkdownText } from "../../src/foundation/text/cleanMarkdownText";
import { stringIsVersionLessThan } from "../../src/foundation/text/stringIsVersionLessThan";
import { CursorMoverParser } from "../../src/keyboard-engine/host/CursorMoverParser";
import { findJoinedPrefix } from "../../src/keyboard-engine/host/textModifierService";
import { aesJsonDecrypt, aesJsonEncrypt } from "../../src/services/api/aesJson";
import { sha1Encrypt } from "../../src/services/api/sha1Encrypt";
import { decodePartialUtf8 } from "../../src/services/debugLog/decodePartialUtf8";

declare const print: (line: string) => void;

const SAMPLE_DATE = new Date(2026, 0, 7, 21, 5);
const encrypted = aesJsonEncrypt({ name: "Ärger 🦊" }, "key", new Uint8Array(12));

const ENGINE_DEPENDENT_RESULTS = {
  date: [
    SAMPLE_DATE.toDateString(),
    new Date(SAMPLE_DATE.toISOString()).getTime() === +SAMPLE_DATE,
  ],
  order: parseSyllables("ni|hao|zhuang|shi|a|ba"),
  characters: ["👩‍👩‍👧🇩🇪é", "e\u0301o\u0308", "👍🏽x"].map((text) =>
    new CursorMoverParser().parseCountFromText(text),
  ),
  letters: shapeArabicText("إلا ترجمه"),
  expressions: [
    cleanMarkdownText("# Title\n\n- **one**\n- `two`\n\n[three](https://example.com)"),
    findJoinedPrefix("I like", "apples"),
    stringIsVersionLessThan("1.9.0", "1.10.0"),
  ],
  bytes: [
    encrypted,
    aesJsonDecrypt(encrypted, "key"),
    decodePartialUtf8(new Uint8Array([0xc3, 0x84, 0x41])),
  ],
  signature: sha1Encrypt("1700000000000:0.1.0:/ws", "key"),
};

for (const [subject, result] of Object.entries(ENGINE_DEPENDENT_RESULTS)) {
  print(`${subject}: ${JSON.stringify(result)}`);
}
