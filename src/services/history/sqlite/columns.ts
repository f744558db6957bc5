import type { SqlValue } from "../../../foundation/native/DatabaseModule";

/**
 * Converts a column's values between TypeScript and SQLite. Not used for null values, because they
 * are stored as NULL.
 */
export interface Column<Value, WritableValue = Value> {
  type: "TEXT" | "NUMERIC";
  read(stored: string | number): Value;
  write(value: WritableValue): string | number;
}

export type Columns = Record<string, Column<unknown>>;

/** The types of a row's column values when reading. */
export type ColumnValues<TableColumns extends Columns> = {
  readonly [Name in keyof TableColumns]: ReturnType<TableColumns[Name]["read"]> | null;
};

/** The types of a row's column values when writing. Omitted columns aren't changed. */
export type ColumnChanges<TableColumns extends Columns> = {
  [Name in keyof TableColumns]?: Parameters<TableColumns[Name]["write"]>[0] | null;
};

/** A row's ID and column values as SQLite returns them. */
export type RawValues = Record<string, SqlValue>;

export const text = <Value extends string = string>(): Column<Value> => ({
  type: "TEXT",
  read: (stored) => stored as Value,
  write: (value) => value,
});

export const number = (): Column<number> => ({
  type: "NUMERIC",
  read: Number,
  write: (value) => value,
});

export const boolean = (): Column<boolean> => ({
  type: "NUMERIC",
  read: Boolean,
  write: Number,
});

/** Dates are stored as milliseconds since the epoch. Queries must compare them with numbers. */
export const date = (): Column<Date, Date | number> => ({
  type: "NUMERIC",
  read: (stored) => new Date(stored),
  write: Number,
});

export const json = <Value>(): Column<Value> => ({
  type: "TEXT",
  read(stored) {
    try {
      return JSON.parse(String(stored));
    } catch {
      // Return the raw text instead of throwing. Otherwise, a single invalid value would make the
      // whole history unreadable.
      return stored as Value;
    }
  },
  write: (value) => JSON.stringify(value),
});
