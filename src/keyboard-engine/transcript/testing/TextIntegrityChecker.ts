import { expect } from "vitest";
import { FakeTextFieldWithIds } from "../../../../phone/testing/FakeTextFieldWithIds";

interface TrackedCharacter {
  id: number;
  text: string;
}

/** A part of a field's text, and the text with which the next undo or redo replaces it. */
export interface TextPiece {
  field: FakeTextFieldWithIds;
  text: string;
  characterIds: number[];
  alternativeText: string;
  alternativeIds: number[];
  /** The characters next to the piece, which locate it if it has no text. */
  previousId: number | undefined;
  nextId: number | undefined;
}

/**
 * Checks that an edit of the keyboard changes nothing else in the fields. During the edit, it
 * tracks the characters that should remain, including those that the user changes in the meantime.
 */
export class TextIntegrityChecker {
  readonly #pieces = new Set<TextPiece>();
  #expectedCharacters: Map<FakeTextFieldWithIds, TrackedCharacter[]> | null = null;

  constructor(readonly fields: readonly FakeTextFieldWithIds[]) {}

  beginEdit(): void {
    this.#expectedCharacters = new Map(this.fields.map((field) => [field, getCharacters(field)]));
  }

  endEdit(): void {
    for (const field of this.fields) this.#adoptRewrittenCharacters(field);
    this.#expectedCharacters = null;
  }

  /** Updates the IDs of characters that the keyboard has deleted and inserted again. */
  #adoptRewrittenCharacters(field: FakeTextFieldWithIds): void {
    if (!this.#expectedCharacters || !this.isUnchanged(field)) return;
    this.#replaceIds(this.#getExpectedIds(field), field.characterIds);
    this.#expectedCharacters.set(field, getCharacters(field));
  }

  /** Changes a field as the user or the host app does, even during an edit of the keyboard. */
  changeAsUser(field: FakeTextFieldWithIds, start: number, end: number, text: string): void {
    // Replacing a character with the same one is not a visible change.
    const [firstCharacter] = field.behavior === "capitals" ? text.toUpperCase() : text;
    if (start < end && field.text[start] === firstCharacter) {
      this.changeAsUser(field, start + 1, end, text.slice(1));
      return;
    }
    const deletedIds = new Set(field.characterIds.slice(start, end));
    const previousId = field.characterIds[start - 1];
    const { length: previousLength } = field.text;
    field.replace(start, end, text);
    const characters = this.#expectedCharacters?.get(field);
    if (!characters) return;
    const addedCharacters = getCharacters(field).slice(
      start,
      start + field.text.length - previousLength + end - start,
    );
    const insertIndex = characters.findIndex(({ id }) => id === previousId) + 1;
    characters.splice(insertIndex, 0, ...addedCharacters);
    this.#expectedCharacters?.set(
      field,
      characters.filter(({ id }) => !deletedIds.has(id)),
    );
  }

  /**
   * Whether a change of these characters by the user can be distinguished from the keyboard's
   * current edit. In a field that trims or truncates its text, the result would depend on the order
   * of the changes.
   */
  canChange(characterIds: readonly number[], field: FakeTextFieldWithIds): boolean {
    const expectedIds = new Set(this.#getExpectedIds(field));
    const isNormalizingField = field.behavior === "trims" || field.behavior === "shortens";
    return (
      !this.#expectedCharacters ||
      (!isNormalizingField && characterIds.every((id) => expectedIds.has(id)))
    );
  }

  createPiece(field: FakeTextFieldWithIds, start: number, end: number): TextPiece {
    this.#adoptRewrittenCharacters(field);
    const piece = {
      field,
      text: field.text.slice(start, end),
      characterIds: field.characterIds.slice(start, end),
      alternativeText: "",
      alternativeIds: [],
      previousId: field.characterIds[start - 1],
      nextId: field.characterIds[end],
    };
    this.#pieces.add(piece);
    return piece;
  }

  copyPiece(piece: TextPiece): TextPiece {
    const copy = { ...piece, alternativeText: "", alternativeIds: [] };
    this.#pieces.add(copy);
    return copy;
  }

  expectUnchanged(ignoredField?: FakeTextFieldWithIds): void {
    for (const field of this.fields) {
      if (field !== ignoredField) expect(field.text).toBe(this.#getExpectedText(field));
    }
  }

  /** Whether `text` has replaced the piece and everything else is unchanged. */
  isReplaced(piece: TextPiece, text: string): boolean {
    const index = this.#findPiece(piece);
    if (index === null) return false;
    return (
      piece.field.text ===
      this.#getExpectedText(piece.field, index, index + piece.characterIds.length, text)
    );
  }

  /** Whether `text` was inserted anywhere and everything else is unchanged. */
  isInserted(field: FakeTextFieldWithIds, text: string): boolean {
    const offsets = Array.from({ length: field.text.length }, (_, offset) => offset);
    return offsets.some(
      (offset) => field.text === this.#getExpectedText(field, offset, offset, text),
    );
  }

  isUnchanged = (field: FakeTextFieldWithIds) => field.text === this.#getExpectedText(field);

  /**
   * Call this when another text has replaced the piece. An undo or redo may restore the old one.
   */
  swapPiece(piece: TextPiece): void {
    const { field, text, characterIds } = piece;
    const expectedIds = this.#getExpectedIds(field);
    const index = this.#findPiece(piece) ?? 0;
    const lengthAfter = expectedIds.length - index - characterIds.length;
    const start = Math.min(index, field.characterIds.length);
    const end = Math.max(start, field.characterIds.length - lengthAfter);
    const currentIds = field.characterIds.slice(start, end);
    this.#replaceIds(expectedIds.slice(0, index), field.characterIds);
    this.#replaceIds(expectedIds.slice(index + characterIds.length), field.characterIds.slice(end));
    this.#replaceIds(piece.alternativeIds, currentIds);
    piece.text = field.text.slice(start, end);
    piece.characterIds = currentIds;
    piece.alternativeText = text;
    piece.alternativeIds = characterIds;
    piece.previousId = field.characterIds[start - 1];
    piece.nextId = field.characterIds[end];
  }

  /** Updates the IDs of characters that were deleted and inserted again. */
  #replaceIds(oldIds: readonly number[], newIds: readonly number[]): void {
    const newIdsByOldId = new Map(oldIds.map((id, index) => [id, newIds[index] ?? id]));
    const getNewId = (id: number) => newIdsByOldId.get(id) ?? id;
    for (const piece of this.#pieces) {
      piece.characterIds = piece.characterIds.map(getNewId);
      piece.alternativeIds = piece.alternativeIds.map(getNewId);
      piece.previousId = piece.previousId && getNewId(piece.previousId);
      piece.nextId = piece.nextId && getNewId(piece.nextId);
    }
  }

  /** Null if the user has changed the piece or typed in its place. */
  #findPiece({ field, characterIds, previousId, nextId }: TextPiece): number | null {
    const expectedIds = this.#getExpectedIds(field);
    const startIndex =
      characterIds[0] === undefined
        ? expectedIds.indexOf(previousId ?? -1) + 1
        : expectedIds.indexOf(characterIds[0]);
    if (startIndex < 0 || characterIds.some((id, index) => expectedIds[startIndex + index] !== id))
      return null;
    return characterIds.length > 0 || expectedIds[startIndex] === nextId ? startIndex : null;
  }

  #getExpectedIds = (field: FakeTextFieldWithIds) =>
    this.#expectedCharacters?.get(field)?.map(({ id }) => id) ?? [];

  #getExpectedText(field: FakeTextFieldWithIds, start = 0, end = 0, text = ""): string {
    const copy = new FakeTextFieldWithIds(field.appId, field.behavior);
    copy.text = (this.#expectedCharacters?.get(field) ?? []).map((unit) => unit.text).join("");
    copy.replace(start, end, text);
    return copy.text;
  }
}

const getCharacters = ({ characterIds, text }: FakeTextFieldWithIds): TrackedCharacter[] =>
  characterIds.map((id, index) => ({ id, text: text.charAt(index) }));
