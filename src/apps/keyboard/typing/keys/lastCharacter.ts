import type { FlickSet, KeyDefinition } from "../../../../input-methods/InputMethod";
import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { MAX_HOST_DELAY_MS } from "../../../../keyboard-engine/host/PendingChanges";
import type { FlickDirection } from "../overlays/KeyOverlay";

/** The order in which repeated taps walk through a flick set, and the turns of the rotate keys. */
const TAP_ORDER: FlickDirection[] = ["center", "left", "top", "right", "bottom"];
const CLOCKWISE_ORDER: FlickDirection[] = ["center", "bottom", "left", "top", "right"];
const COUNTER_CLOCKWISE_ORDER: FlickDirection[] = ["center", "bottom", "right", "top", "left"];

export const buildTapSequence = (flicks: FlickSet): string[] =>
  getComposableCharacters(flicks, TAP_ORDER);

/** Leaves out what is written beside the composition. */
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
 * Whole code points: half an emoji is no character. "" while the host does not show it,
 * and where a selection would go with it.
 */
async function readLastCharacter(timeoutMs?: number): Promise<string> {
  const preedit = getPreedit();
  if (preedit) return getLastCharacter(preedit);
  // The character may have been typed a moment ago.
  if (!(await keyboardInputService.waitForHost(timeoutMs))) return "";
  const { selectedText, textBeforeCursor = "" } = await keyboardInputService.getInputContext();
  return selectedText ? "" : getLastCharacter(textBeforeCursor);
}

const getLastCharacter = (text: string) => [...text].at(-1) ?? "";

async function replaceLastCharacter(replacement: string): Promise<void> {
  const preedit = getPreedit();
  if (preedit) {
    await inputMethodEngineService.setInput([...preedit].slice(0, -1).join("") + replacement);
    return;
  }
  // Both calls at once: no picture may come in between.
  await Promise.all([
    keyboardInputService.deleteBackward(1),
    inputMethodEngineService.commitText(replacement),
  ]);
}

/** Whatever else has come before the caret since stays, and the character stands behind it. */
export async function replaceTypedCharacter(
  typedCharacter: string,
  replacement: string,
  writeCharacter: (character: string) => Promise<void>,
): Promise<void> {
  const lastCharacter = await readLastCharacter();
  // A password does not show, a slow host shows it late, and some write capitals of their own.
  const isBeforeCaret =
    lastCharacter === "" || lastCharacter.toLowerCase() === typedCharacter.toLowerCase();
  await (isBeforeCaret ? replaceLastCharacter(replacement) : writeCharacter(replacement));
}

/** Turns the character before the caret into the next one of its key. */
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
