import type { SqlStatement, SqlValue } from "../../../foundation/native/DatabaseModule";
import type { Columns, RawValues } from "./columns";

/** The clauses of a SQL query. Its conditions are combined with AND. */
export type Query<Name extends string = string> = readonly Clause<Name>[];

type Comparison = "=" | "!=" | ">" | "<=";

type Clause<Name extends string> =
  | { where: Name; comparison: Comparison; value: SqlValue }
  | { idsJson: string }
  | { sortBy: Name; order: "ASC" | "DESC" }
  | { take: number }
  | { skip: number };

/** Creates a condition. Unlike in SQL, "=" and "!=" also work with null. */
export const where = <Name extends string>(
  column: Name,
  comparison: Comparison,
  value: SqlValue,
) => ({
  where: column,
  comparison,
  value,
});

/**
 * Creates a condition that matches the IDs of these rows. All IDs are passed in a single JSON
 * parameter, because SQLite limits the number of parameters.
 */
export const whereIdIn = (rows: readonly { id?: unknown }[]) => ({
  idsJson: JSON.stringify(rows.map(({ id }) => id)),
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

/** Creates a SELECT statement for all columns, or only for `columnNames` and the ID. */
export function selectRows(
  table: Table,
  query: Query,
  columnNames?: readonly string[],
): SqlStatement {
  const [whereClause, values] = createWhereClause(table, query);
  const sortClause = query.find((clause) => "sortBy" in clause);
  const takeClause = query.find((clause) => "take" in clause);
  const skipClause = query.find((clause) => "skip" in clause);
  const selectedColumns = columnNames
    ? ["id", ...columnNames.map((name) => requireColumn(table, name))].join(", ")
    : "*";
  const orderClause = sortClause
    ? ` ORDER BY ${requireColumn(table, sortClause.sortBy)} ${sortClause.order}`
    : "";
  return [
    `SELECT ${selectedColumns} FROM ${table.table}${whereClause}${orderClause} LIMIT ? OFFSET ?`,
    [...values, takeClause?.take ?? -1, skipClause?.skip ?? 0],
  ];
}

export function countRows(table: Table, query: Query): SqlStatement {
  const [whereClause, values] = createWhereClause(table, query);
  return [`SELECT count(*) AS count FROM ${table.table}${whereClause}`, values];
}

/**
 * Creates an UPDATE statement. Ignores the query's order, limit and offset, because the caller has
 * already applied them to find the rows' IDs.
 */
export function updateRows(table: Table, query: Query, raw: RawValues): SqlStatement {
  const [whereClause, values] = createWhereClause(table, query);
  const assignments = Object.keys(raw).map((name) => `${requireColumn(table, name)} = ?`);
  return [
    `UPDATE ${table.table} SET ${assignments.join(", ")}${whereClause}`,
    [...Object.values(raw), ...values],
  ];
}

export function deleteRows(table: Table, query: Query): SqlStatement {
  const [whereClause, values] = createWhereClause(table, query);
  return [`DELETE FROM ${table.table}${whereClause}`, values];
}

function createWhereClause(table: Table, query: Query): [sql: string, values: SqlValue[]] {
  const conditions: string[] = [];
  const values: SqlValue[] = [];
  for (const clause of query) {
    if ("idsJson" in clause) {
      conditions.push("id IN (SELECT value FROM json_each(?))");
      values.push(clause.idsJson);
    }
    if (!("where" in clause)) continue;
    const { comparison, value } = clause;
    const sqlOperator = comparison === "=" ? "IS" : comparison === "!=" ? "IS NOT" : comparison;
    // Write NULL into the statement instead of passing it as a parameter. Otherwise, SQLite doesn't
    // use the partial indexes, because they are defined with "IS NOT NULL".
    const operand = value === null ? "NULL" : "?";
    conditions.push(`${requireColumn(table, clause.where)} ${sqlOperator} ${operand}`);
    if (value !== null) values.push(value);
  }
  return [conditions.length ? ` WHERE ${conditions.join(" AND ")}` : "", values];
}

/**
 * Returns the name if the table has such a column, and throws otherwise. This prevents SQL
 * injection, because column names can't be passed as parameters.
 */
function requireColumn({ table, columns }: Table, name: string): string {
  if (name !== "id" && !Object.keys(columns).includes(name)) {
    throw new Error(`${table} has no column "${name}".`);
  }
  return name;
}
