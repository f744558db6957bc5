import type { SqlStatement, SqlValue } from "../../../foundation/native/DatabaseModule";
import type { Columns, RawValues } from "./columns";

/** All clauses must hold. A longer query is a new list. */
export type Query<Name extends string = string> = readonly Clause<Name>[];

type Comparison = "=" | "!=" | ">" | "<=";

type Clause<Name extends string> =
  | { where: Name; is: Comparison; value: SqlValue }
  | { among: string }
  | { sortBy: Name; order: "ASC" | "DESC" }
  | { take: number }
  | { skip: number };

/** A column without a value equals null, and differs from every value. */
export const where = <Name extends string>(column: Name, is: Comparison, value: SqlValue) => ({
  where: column,
  is,
  value,
});

/** The ids go along as one JSON text: there may be more of them than a statement has places. */
export const among = (rows: readonly { id?: unknown }[]) => ({
  among: JSON.stringify(rows.map(({ id }) => id)),
});

export const sortBy = <Name extends string>(column: Name, order: "ASC" | "DESC") => ({
  sortBy: column,
  order,
});

export const take = (count: number) => ({ take: count });
export const skip = (count: number) => ({ skip: count });

interface Table {
  readonly table: string;
  readonly columns: Columns;
}

/** With `names` only these columns are read, and the id. */
export function selectRows(table: Table, query: Query, names?: readonly string[]): SqlStatement {
  const [conditions, values] = conditionsOf(table, query);
  const sort = query.find((clause) => "sortBy" in clause);
  const limit = query.find((clause) => "take" in clause);
  const offset = query.find((clause) => "skip" in clause);
  const what = names ? ["id", ...names.map((name) => nameIn(table, name))].join(", ") : "*";
  const order = sort ? ` ORDER BY ${nameIn(table, sort.sortBy)} ${sort.order}` : "";
  return [
    `SELECT ${what} FROM ${table.table}${conditions}${order} LIMIT ? OFFSET ?`,
    [...values, limit?.take ?? -1, offset?.skip ?? 0],
  ];
}

export function countRows(table: Table, query: Query): SqlStatement {
  const [conditions, values] = conditionsOf(table, query);
  return [`SELECT count(*) AS count FROM ${table.table}${conditions}`, values];
}

/** Whatever is sorted or cut has been looked up before: conditions alone count here. */
export function updateRows(table: Table, query: Query, raw: RawValues): SqlStatement {
  const [conditions, values] = conditionsOf(table, query);
  const assignments = Object.keys(raw).map((name) => `${nameIn(table, name)} = ?`);
  return [
    `UPDATE ${table.table} SET ${assignments.join(", ")}${conditions}`,
    [...Object.values(raw), ...values],
  ];
}

export function deleteRows(table: Table, query: Query): SqlStatement {
  const [conditions, values] = conditionsOf(table, query);
  return [`DELETE FROM ${table.table}${conditions}`, values];
}

function conditionsOf(table: Table, query: Query): [sql: string, values: SqlValue[]] {
  const conditions: string[] = [];
  const values: SqlValue[] = [];
  for (const clause of query) {
    if ("among" in clause) {
      conditions.push("id IN (SELECT value FROM json_each(?))");
      values.push(clause.among);
    }
    if (!("where" in clause)) continue;
    const { is, value } = clause;
    const operator = is === "=" ? "IS" : is === "!=" ? "IS NOT" : is;
    // Written out: an index of some rows only serves a condition that names them itself.
    const operand = value === null ? "NULL" : "?";
    conditions.push(`${nameIn(table, clause.where)} ${operator} ${operand}`);
    if (value !== null) values.push(value);
  }
  return [conditions.length ? ` WHERE ${conditions.join(" AND ")}` : "", values];
}

/** Names cannot be bound like values, so only those of the table's own columns pass. */
function nameIn({ table, columns }: Table, name: string): string {
  if (name !== "id" && !Object.keys(columns).includes(name)) {
    throw new Error(`${table} has no column "${name}".`);
  }
  return name;
}
