import type { FlickSet, KeyDefinition } from "../../../../input-methods/InputMethod";
import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { MAX_HOST_DELAY_MS } from "../../../../keyboard-engine/host/PendingChanges";
import type { FlickDirection } from "../overlays/KeyOverlay";

/** Orders in which repeated taps and the two rotate keys cycle through the characters of a key. */
const TAP_ORDER: FlickDirection[] = ["center", "left", "top", "right", "bottom"];
const CLOCKWISE_ORDER: FlickDirection[] = ["center", "bottom", "left", "top", "right"];
const COUNTER_CLOCKWISE_ORDER: FlickDirection[] = ["center", "bottom", "right", "top", "left"];

export const buildTapSequence = (flicks: FlickSet): string[] =>
  getComposableCharacters(flicks, TAP_ORDER);

/**
 * Returns the characters of a key in the given order, without those that are inserted directly
 * instead of being composed.
 */
const getComposableCharacters = (flicks: FlickSet, order: FlickDirection[]): string[] =>
  order.map((direction) => getComposableCharacter(flicks[direction])).filter(Boolean);

function getComposableCharacter(key: KeyDefinition = ""): string {
  if (typeof key === "string") return key;
  return key.props?.directInsert ? "" : (key.value ?? "");
}

function getPreedit(): string {
  const { isComposing, composition } = useInputMethodEngineState.getState();
  return isComposing ? composition.preedit : "";
}

/**
 * Returns the last character of the composing text or, if there is none, the character before the
 * caret. Returns "" if there is no such character, or if the host app hasn't reported it in time.
 * Also returns "" if text is selected, because replacing the character would delete the selection.
 */
async function readLastCharacter(timeoutMs?: number): Promise<string> {
  const preedit = getPreedit();
  if (preedit) return getLastCharacter(preedit);
  // Wait, because the host app may not have reported the last key press yet.
  if (!(await keyboardInputService.waitForHostReports(timeoutMs))) return "";
  const { selectedText, textBeforeCursor = "" } = await keyboardInputService.getInputContext();
  return selectedText ? "" : getLastCharacter(textBeforeCursor);
}

/** Splits the text into code points, so that surrogate pairs remain intact. */
const getLastCharacter = (text: string) => [...text].at(-1) ?? "";

async function replaceLastCharacter(replacement: string): Promise<void> {
  const preedit = getPreedit();
  if (preedit) {
    await inputMethodEngineService.setInput([...preedit].slice(0, -1).join("") + replacement);
    return;
  }
  // Send both calls at once. Otherwise, the host app might briefly display the text without the
  // character.
  await Promise.all([
    keyboardInputService.deleteBackward(1),
    inputMethodEngineService.commitText(replacement),
  ]);
}

/**
 * Replaces the character that the previous tap typed. If the character before the caret has changed
 * since then, inserts the replacement after it instead.
 */
export async function replaceTypedCharacter(
  typedCharacter: string,
  replacement: string,
  writeCharacter: (character: string) => Promise<void>,
): Promise<void> {
  const lastCharacter = await readLastCharacter();
  // "" usually means a password field or a slow host app, so the typed character is most likely
  // still there. Ignore case, because some host apps capitalise the typed letter.
  const isBeforeCaret =
    lastCharacter === "" || lastCharacter.toLowerCase() === typedCharacter.toLowerCase();
  await (isBeforeCaret ? replaceLastCharacter(replacement) : writeCharacter(replacement));
}

/** Replaces the character before the caret with the next one of the same key. */
export async function rotateLastCharacter(
  isClockwise: boolean,
  flickPress: Record<string, FlickSet> = {},
): Promise<void> {
  const lastCharacter = await readLastCharacter(MAX_HOST_DELAY_MS);
  const order = isClockwise ? CLOCKWISE_ORDER : COUNTER_CLOCKWISE_ORDER;
  const sequences = Object.values(flickPress).map((flicks) =>
    getComposableCharacters(flicks, order),
  );
  const sequence = sequences.find((characters) => characters.includes(lastCharacter));
  if (!sequence) return;
  await replaceLastCharacter(
    sequence[(sequence.indexOf(lastCharacter) + 1) % sequence.length] ?? lastCharacter,
  );
}

export async function toggleLastCharacterCase(): Promise<void> {
  const lastCharacter = await readLastCharacter(MAX_HOST_DELAY_MS);
  if (!/^[a-z]$/i.test(lastCharacter)) return;
  const isLowercase = lastCharacter === lastCharacter.toLowerCase();
  await replaceLastCharacter(
    isLowercase ? lastCharacter.toUpperCase() : lastCharacter.toLowerCase(),
  );
}
