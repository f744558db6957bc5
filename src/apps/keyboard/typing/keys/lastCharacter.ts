import type { FlickSet, KeyDefinition } from "../../../../input-methods/InputMethod";
import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { MAX_HOST_DELAY_MS } from "../../../../keyboard-engine/host/PendingChanges";
import type { FlickDirection } from "../overlays/KeyOverlay";

/** The order in which repeated taps walk through a flick set, and the turns of the rotate keys. */
const TAPS: FlickDirection[] = ["center", "left", "top", "right", "bottom"];
const CLOCKWISE: FlickDirection[] = ["center", "bottom", "left", "top", "right"];
const COUNTER_CLOCKWISE: FlickDirection[] = ["center", "bottom", "right", "top", "left"];

export const buildTapSequence = (flicks: FlickSet): string[] => charactersOf(flicks, TAPS);

/** Leaves out what is written beside the composition. */
const charactersOf = (flicks: FlickSet, order: FlickDirection[]): string[] =>
  order.map((direction) => plainCharacter(flicks[direction])).filter(Boolean);

function plainCharacter(entry: KeyDefinition = ""): string {
  if (typeof entry === "string") return entry;
  return entry.props?.directInsert ? "" : (entry.value ?? "");
}

function getPreedit(): string {
  const { isComposing, composition } = useInputMethodEngineState.getState();
  return isComposing ? composition.preedit : "";
}

/**
 * Whole code points: half an emoji is no character. "" while the host does not show it,
 * and where a selection would go with it.
 */
async function readLastCharacter(patience?: number): Promise<string> {
  const preedit = getPreedit();
  if (preedit) return lastOf(preedit);
  // The character may have been typed a moment ago.
  if (!(await keyboardInputService.waitForHost(patience))) return "";
  const { selectedText, textBeforeCursor = "" } = await keyboardInputService.getInputContext();
  return selectedText ? "" : lastOf(textBeforeCursor);
}

const lastOf = (text: string) => [...text].at(-1) ?? "";

async function replaceLastCharacter(next: string): Promise<void> {
  const preedit = getPreedit();
  if (preedit) {
    await inputMethodEngineService.setInput([...preedit].slice(0, -1).join("") + next);
    return;
  }
  // Both calls at once: no picture may come in between.
  await Promise.all([
    keyboardInputService.deleteBackward(1),
    inputMethodEngineService.commitText(next),
  ]);
}

/** Whatever else has come before the caret since stays, and the character stands behind it. */
export async function replaceTyped(
  typed: string,
  next: string,
  write: (character: string) => Promise<void>,
): Promise<void> {
  const last = await readLastCharacter();
  // A password does not show, a slow host shows it late, and some write capitals of their own.
  const isThere = last === "" || last.toLowerCase() === typed.toLowerCase();
  await (isThere ? replaceLastCharacter(next) : write(next));
}

/** Turns the character before the caret into the next one of its key. */
export async function rotateLastCharacter(
  isClockwise: boolean,
  flickPress: Record<string, FlickSet> = {},
): Promise<void> {
  const last = await readLastCharacter(MAX_HOST_DELAY_MS);
  const order = isClockwise ? CLOCKWISE : COUNTER_CLOCKWISE;
  const rings = Object.values(flickPress).map((flicks) => charactersOf(flicks, order));
  const ring = rings.find((characters) => characters.includes(last));
  if (!ring) return;
  await replaceLastCharacter(ring[(ring.indexOf(last) + 1) % ring.length] ?? last);
}

export async function toggleLastCase(): Promise<void> {
  const last = await readLastCharacter(MAX_HOST_DELAY_MS);
  if (!/^[a-z]$/i.test(last)) return;
  const isSmall = last === last.toLowerCase();
  await replaceLastCharacter(isSmall ? last.toUpperCase() : last.toLowerCase());
}
