import type { SqlValue } from "../../../foundation/native/DatabaseModule";

/**
 * Converts a column's values between TypeScript and SQLite. Not used for null values, because they
 * are stored as NULL.
 */
export interface Column<Value, WritableValue = Value> {
  type: "TEXT" | "NUMERIC";
  fromSqlValue(stored: string | number): Value;
  toSqlValue(value: WritableValue): string | number;
}

export type Columns = Record<string, Column<unknown>>;

/** The types of a row's column values when reading. */
export type ColumnValues<TableColumns extends Columns> = {
  readonly [Name in keyof TableColumns]: ReturnType<TableColumns[Name]["fromSqlValue"]> | null;
};

/** The types of a row's column values when writing. Omitted columns aren't changed. */
export type ColumnChanges<TableColumns extends Columns> = {
  [Name in keyof TableColumns]?: Parameters<TableColumns[Name]["toSqlValue"]>[0] | null;
};

/** A row's ID and column values as SQLite returns them. */
export type RawValues = Record<string, SqlValue>;

export const textColumn = <Value extends string = string>(): Column<Value> => ({
  type: "TEXT",
  fromSqlValue: (stored) => stored as Value,
  toSqlValue: (value) => value,
});

export const numberColumn = (): Column<number> => ({
  type: "NUMERIC",
  fromSqlValue: Number,
  toSqlValue: (value) => value,
});

export const booleanColumn = (): Column<boolean> => ({
  type: "NUMERIC",
  fromSqlValue: Boolean,
  toSqlValue: Number,
});

/** Dates are stored as milliseconds since the epoch. Queries must compare them with numbers. */
export const dateColumn = (): Column<Date, Date | number> => ({
  type: "NUMERIC",
  fromSqlValue: (stored) => new Date(stored),
  toSqlValue: Number,
});

export const jsonColumn = <Value>(): Column<Value> => ({
  type: "TEXT",
  fromSqlValue(stored) {
    try {
      return JSON.parse(String(stored));
    } catch {
      // Return the raw string instead of throwing. Otherwise, a single invalid value would make the
      // whole history unreadable.
      return stored as Value;
    }
  },
  toSqlValue: (value) => JSON.stringify(value),
});
