import { expect } from "vitest";
import { FakeTextFieldWithIds } from "../../../../phone/testing/FakeTextFieldWithIds";

interface Unit {
  id: number;
  text: string;
}

/** A piece of a field: what stands there, and what a step back or forth puts in its place. */
export interface Piece {
  field: FakeTextFieldWithIds;
  text: string;
  ids: number[];
  other: string;
  otherIds: number[];
  /** Its neighbours find the place of a piece without a text. */
  left: number | undefined;
  right: number | undefined;
}

/**
 * Knows whose each character is. During an edit of the keyboard's it keeps what
 * the person has, their changes meanwhile included; after it nothing else may differ.
 */
export class TextLedger {
  readonly #pieces = new Set<Piece>();
  #held: Map<FakeTextFieldWithIds, Unit[]> | null = null;

  constructor(readonly fields: readonly FakeTextFieldWithIds[]) {}

  begin(): void {
    this.#held = new Map(this.fields.map((field) => [field, unitsOf(field)]));
  }

  end(): void {
    for (const field of this.fields) this.#recognise(field);
    this.#held = null;
  }

  /** The keyboard may have written anew what it leaves as it was. */
  #recognise(field: FakeTextFieldWithIds): void {
    if (!this.#held || !this.isUnchanged(field)) return;
    this.#rename(this.#idsOf(field), field.ids);
    this.#held.set(field, unitsOf(field));
  }

  /** The person or the app changes a field, beside whatever the keyboard does. */
  change(field: FakeTextFieldWithIds, from: number, to: number, text: string): void {
    // The same character in place of another is no change that anyone could see.
    const [first] = field.habit === "capitals" ? text.toUpperCase() : text;
    if (from < to && field.text[from] === first) {
      this.change(field, from + 1, to, text.slice(1));
      return;
    }
    const gone = new Set(field.ids.slice(from, to));
    const left = field.ids[from - 1];
    const { length } = field.text;
    field.replace(from, to, text);
    const units = this.#held?.get(field);
    if (!units) return;
    const added = unitsOf(field).slice(from, from + field.text.length - length + to - from);
    const place = units.findIndex(({ id }) => id === left) + 1;
    units.splice(place, 0, ...added);
    this.#held?.set(
      field,
      units.filter(({ id }) => !gone.has(id)),
    );
  }

  /**
   * Whether these units can be changed now and told apart from what the keyboard
   * does: in a field that trims or shortens it would matter who came first.
   */
  canChange(ids: readonly number[], field: FakeTextFieldWithIds): boolean {
    const known = new Set(this.#idsOf(field));
    const isFixed = field.habit === "trims" || field.habit === "shortens";
    return !this.#held || (!isFixed && ids.every((id) => known.has(id)));
  }

  piece(field: FakeTextFieldWithIds, from: number, to: number): Piece {
    this.#recognise(field);
    const piece = {
      field,
      text: field.text.slice(from, to),
      ids: field.ids.slice(from, to),
      other: "",
      otherIds: [],
      left: field.ids[from - 1],
      right: field.ids[to],
    };
    this.#pieces.add(piece);
    return piece;
  }

  copy(piece: Piece): Piece {
    const copy = { ...piece, other: "", otherIds: [] };
    this.#pieces.add(copy);
    return copy;
  }

  expectUnchanged(except?: FakeTextFieldWithIds): void {
    for (const field of this.fields) {
      if (field !== except) expect(field.text).toBe(this.#textWith(field));
    }
  }

  /** Whether a text stands in place of a piece, and everything else is as it was. */
  isReplaced(piece: Piece, text: string): boolean {
    const at = this.#find(piece);
    if (at === null) return false;
    return piece.field.text === this.#textWith(piece.field, at, at + piece.ids.length, text);
  }

  /** Whether a text came in somewhere, and everything else is as it was. */
  isInserted(field: FakeTextFieldWithIds, text: string): boolean {
    const places = Array.from({ length: field.text.length }, (_, at) => at);
    return places.some((at) => field.text === this.#textWith(field, at, at, text));
  }

  isUnchanged = (field: FakeTextFieldWithIds) => field.text === this.#textWith(field);

  /** Takes note that another text stands in place of a piece: what stood there may come back. */
  replace(piece: Piece): void {
    const { field, text, ids } = piece;
    const units = this.#idsOf(field);
    const at = this.#find(piece) ?? 0;
    const behind = units.length - at - ids.length;
    const start = Math.min(at, field.ids.length);
    const end = Math.max(start, field.ids.length - behind);
    const held = field.ids.slice(start, end);
    this.#rename(units.slice(0, at), field.ids);
    this.#rename(units.slice(at + ids.length), field.ids.slice(end));
    this.#rename(piece.otherIds, held);
    piece.text = field.text.slice(start, end);
    piece.ids = held;
    piece.other = text;
    piece.otherIds = ids;
    piece.left = field.ids[start - 1];
    piece.right = field.ids[end];
  }

  /** The same characters, which may have been written anew. */
  #rename(from: readonly number[], to: readonly number[]): void {
    const names = new Map(from.map((id, index) => [id, to[index] ?? id]));
    const rename = (id: number) => names.get(id) ?? id;
    for (const piece of this.#pieces) {
      piece.ids = piece.ids.map(rename);
      piece.otherIds = piece.otherIds.map(rename);
      piece.left = piece.left && rename(piece.left);
      piece.right = piece.right && rename(piece.right);
    }
  }

  /** Null when somebody has changed it, or written in its place. */
  #find({ field, ids, left, right }: Piece): number | null {
    const units = this.#idsOf(field);
    const at = ids[0] === undefined ? units.indexOf(left ?? -1) + 1 : units.indexOf(ids[0]);
    if (at < 0 || ids.some((id, index) => units[at + index] !== id)) return null;
    return ids.length > 0 || units[at] === right ? at : null;
  }

  #idsOf = (field: FakeTextFieldWithIds) => this.#held?.get(field)?.map(({ id }) => id) ?? [];

  #textWith(field: FakeTextFieldWithIds, from = 0, to = 0, text = ""): string {
    const copy = new FakeTextFieldWithIds(field.appId, field.habit);
    copy.text = (this.#held?.get(field) ?? []).map((unit) => unit.text).join("");
    copy.replace(from, to, text);
    return copy.text;
  }
}

const unitsOf = ({ ids, text }: FakeTextFieldWithIds): Unit[] =>
  ids.map((id, index) => ({ id, text: text.charAt(index) }));
