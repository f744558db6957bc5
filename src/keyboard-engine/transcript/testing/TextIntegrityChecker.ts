import { expect } from "vitest";
import { FakeTextFieldWithIds } from "../../../../phone/testing/FakeTextFieldWithIds";

interface TrackedCharacter {
  id: number;
  text: string;
}

/** A part of a field's text. The next undo or redo replaces `text` with `alternativeText`. */
export interface TextPiece {
  field: FakeTextFieldWithIds;
  text: string;
  characterIds: number[];
  alternativeText: string;
  alternativeIds: number[];
  /** IDs of the neighbouring characters. They mark the position of an empty piece. */
  previousId: number | undefined;
  nextId: number | undefined;
}

/**
 * Checks that an edit by the keyboard doesn't change any other text. During the edit, tracks the
 * text that the fields should contain, including changes that the user makes in the meantime.
 */
export class TextIntegrityChecker {
  readonly #pieces = new Set<TextPiece>();
  #expectedCharacters: Map<FakeTextFieldWithIds, TrackedCharacter[]> | null = null;

  constructor(readonly fields: readonly FakeTextFieldWithIds[]) {}

  beginEdit(): void {
    this.#expectedCharacters = new Map(this.fields.map((field) => [field, getCharacters(field)]));
  }

  endEdit(): void {
    for (const field of this.fields) this.#updateIdsOfRewrittenCharacters(field);
    this.#expectedCharacters = null;
  }

  /**
   * Updates the tracked IDs after the keyboard has deleted characters and inserted the same text
   * again.
   */
  #updateIdsOfRewrittenCharacters(field: FakeTextFieldWithIds): void {
    if (!this.#expectedCharacters || !this.isFieldUnchanged(field)) return;
    this.#replaceIds(this.#getExpectedIds(field), field.characterIds);
    this.#expectedCharacters.set(field, getCharacters(field));
  }

  /**
   * Simulates a text change by the user or the host app. Can be called during an edit by the
   * keyboard.
   */
  simulateUserChange(field: FakeTextFieldWithIds, start: number, end: number, text: string): void {
    // Skip a character that would be replaced with the same character, because that isn't a visible
    // change.
    const [firstCharacter] = field.behavior === "capitals" ? text.toUpperCase() : text;
    if (start < end && field.text[start] === firstCharacter) {
      this.simulateUserChange(field, start + 1, end, text.slice(1));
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
   * Returns whether the test may simulate a change of these characters by the user. During an edit
   * by the keyboard, it must not change characters that this edit has inserted, or any text in a
   * field that trims or truncates its text, because the expected result would be ambiguous.
   */
  canSimulateUserChange(characterIds: readonly number[], field: FakeTextFieldWithIds): boolean {
    const expectedIds = new Set(this.#getExpectedIds(field));
    const isNormalizingField = field.behavior === "trims" || field.behavior === "shortens";
    return (
      !this.#expectedCharacters ||
      (!isNormalizingField && characterIds.every((id) => expectedIds.has(id)))
    );
  }

  createPiece(field: FakeTextFieldWithIds, start: number, end: number): TextPiece {
    this.#updateIdsOfRewrittenCharacters(field);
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

  expectFieldsUnchanged(ignoredField?: FakeTextFieldWithIds): void {
    for (const field of this.fields) {
      if (field !== ignoredField) expect(field.text).toBe(this.#getExpectedText(field));
    }
  }

  /** Returns whether `text` has replaced the piece and the rest of the field is unchanged. */
  isPieceReplaced(piece: TextPiece, text: string): boolean {
    const index = this.#findPieceIndex(piece);
    if (index === null) return false;
    return (
      piece.field.text ===
      this.#getExpectedText(piece.field, index, index + piece.characterIds.length, text)
    );
  }

  /**
   * Like `isPieceReplaced`, but for a piece that the user has changed. The field may still contain
   * the same text, for example if the user has typed "no " in the middle of "no no ". `text` may
   * replace it at any position.
   */
  isChangedPieceReplaced(piece: TextPiece, text: string): boolean {
    if (this.#findPieceIndex(piece) !== null) return false;
    const { field, text: oldText } = piece;
    const textBefore = this.#getExpectedText(field);
    const offsets = Array.from({ length: textBefore.length + 1 }, (_, offset) => offset);
    return offsets.some(
      (offset) =>
        textBefore.startsWith(oldText, offset) &&
        field.text === this.#getExpectedText(field, offset, offset + oldText.length, text),
    );
  }

  isFieldUnchanged = (field: FakeTextFieldWithIds) => field.text === this.#getExpectedText(field);

  /**
   * Updates the piece after its text was replaced. The old text becomes `alternativeText`, because
   * an undo or redo may restore it.
   */
  updateReplacedPiece(piece: TextPiece): void {
    const { field, text, characterIds } = piece;
    const expectedIds = this.#getExpectedIds(field);
    const index = this.#findPieceIndex(piece) ?? 0;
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

  /**
   * Replaces the IDs of characters in all pieces after these characters were deleted and inserted
   * again.
   */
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

  /**
   * Returns the piece's position in the expected text. Null if the user has changed the piece, or
   * has typed at the position of an empty piece.
   */
  #findPieceIndex({ field, characterIds, previousId, nextId }: TextPiece): number | null {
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
