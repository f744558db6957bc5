import type { SqlValue } from "../../../foundation/native/DatabaseModule";

/** How a value lies in the file. No value is NULL, whatever the column. */
export interface Column<Value, WritableValue = Value> {
  type: "TEXT" | "NUMERIC";
  read(stored: string | number): Value;
  write(value: WritableValue): string | number;
}

export type Columns = Record<string, Column<unknown>>;

/** What a row gives. */
export type ColumnValues<TableColumns extends Columns> = {
  readonly [Name in keyof TableColumns]: ReturnType<TableColumns[Name]["read"]> | null;
};

/** What a row takes; a column that is not named stays as it is. */
export type ColumnChanges<TableColumns extends Columns> = {
  [Name in keyof TableColumns]?: Parameters<TableColumns[Name]["write"]>[0] | null;
};

/** The columns as the table holds them, and the id. */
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

/** Lies there as epoch milliseconds, and queries compare it with these. */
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
      // Better an odd value than a history that cannot be shown.
      return stored as Value;
    }
  },
  write: (value) => JSON.stringify(value),
});
