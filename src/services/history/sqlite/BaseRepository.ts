import { reportFailure } from "../../../foundation/errorReporting";
import { uuidV4 } from "../../../foundation/uuid";
import type { Changes, Columns } from "./columns";
import type { Database } from "./Database";
import type { Model, Row } from "./model";
import { countRows, type Query, selectRows, skip, sortBy, take, where } from "./query";

export interface PaginationOptions<Name extends string = string> {
  /** From 1. */
  page: number;
  pageSize: number;
  /** Both or neither; anything but "asc" sorts descending. */
  sortKey?: Name;
  sortOrder?: string;
  query?: Query<Name>;
  /** Reads only these columns, and the id. */
  names?: readonly Name[];
}

export interface PaginationResult<Item> {
  data: Item[];
  totalCount: number;
  totalPage: number;
  page: number;
  pageSize: number;
}

type Name<Of extends Columns> = (keyof Of & string) | "id";

/** The ids go along as one JSON text: there may be more of them than a statement has places. */
const AMONG_IDS = "id IN (SELECT value FROM json_each(?))";

/** Creates, reads, changes and removes the rows of one table. */
export class BaseRepository<Of extends Columns, Item extends Row> {
  constructor(
    readonly db: Database,
    readonly model: Model<Of, Item>,
  ) {}

  async create(values: Changes<Of>): Promise<Item> {
    const raw = { ...this.model.toRaw(values), id: uuidV4() };
    // A column without a value takes the table's own default.
    const given = Object.entries(raw).filter(([, value]) => value !== null);
    const names = given.map(([name]) => name).join(", ");
    await this.db.write([
      `INSERT INTO ${this.model.table} (${names}) VALUES (${given.map(() => "?").join(", ")})`,
      given.map(([, value]) => value),
    ]);
    return new this.model(raw);
  }

  async updateById(id: string, changes: Changes<Of>): Promise<Item | null> {
    const [row = null] = await this.updateByQuery([where("id", "=", id)], changes);
    return row;
  }

  async updateByQuery(query: Query<Name<Of>>, changes: Changes<Of>): Promise<Item[]> {
    const raw = this.model.toRaw(changes);
    const assignments = Object.keys(raw).map((name) => `${name} = ?`);
    if (assignments.length === 0) return this.getByQuery(query);
    const found = await this.db.select(selectRows(this.model, query, []));
    if (found.length === 0) return [];
    const ids = JSON.stringify(found.map(({ id }) => id));
    // Read after the write: a change that ran beside this one must show as well.
    const [, rows] = await Promise.all([
      this.db.write([
        `UPDATE ${this.model.table} SET ${assignments.join(", ")} WHERE ${AMONG_IDS}`,
        [...Object.values(raw), ids],
      ]),
      this.db.select([`SELECT * FROM ${this.model.table} WHERE ${AMONG_IDS}`, [ids]]),
    ]);
    return rows.map((row) => new this.model(row));
  }

  async getById(id: string): Promise<Item | null> {
    try {
      const [row = null] = await this.getByQuery([where("id", "=", id)]);
      return row;
    } catch (error) {
      reportFailure("[BaseRepository]", error);
      return null;
    }
  }

  /** With `names` the rows hold only these columns: of many rows, the texts would fill the memory. */
  async getByQuery(query: Query<Name<Of>>, names?: readonly Name<Of>[]): Promise<Item[]> {
    const rows = await this.db.select(selectRows(this.model, query, names));
    return rows.map((row) => new this.model(row));
  }

  getAll(): Promise<Item[]> {
    return this.getByQuery([]);
  }

  async getPagination(options: PaginationOptions<Name<Of>>): Promise<PaginationResult<Item>> {
    const { page, pageSize, sortKey, sortOrder, query = [], names } = options;
    const sorted =
      sortKey && sortOrder
        ? [...query, sortBy(sortKey, sortOrder === "asc" ? "ASC" : "DESC")]
        : query;
    const [[counted], data] = await Promise.all([
      this.db.select(countRows(this.model, query)),
      this.getByQuery([...sorted, take(pageSize), skip((page - 1) * pageSize)], names),
    ]);
    const totalCount = Number(counted?.count);
    return { data, totalCount, totalPage: Math.ceil(totalCount / pageSize), page, pageSize };
  }

  async deleteById(id: string): Promise<Item | null> {
    const [row = null] = await this.deleteByQuery([where("id", "=", id)]);
    return row;
  }

  /** The removed rows can still be read. */
  async deleteByQuery(query: Query<Name<Of>>, names?: readonly Name<Of>[]): Promise<Item[]> {
    const rows = await this.getByQuery(query, names);
    if (rows.length === 0) return [];
    const ids = JSON.stringify(rows.map(({ id }) => id));
    await this.db.write([`DELETE FROM ${this.model.table} WHERE ${AMONG_IDS}`, [ids]]);
    return rows;
  }

  async deleteAll(): Promise<boolean> {
    try {
      await this.db.write([`DELETE FROM ${this.model.table}`, []]);
      return true;
    } catch (error) {
      reportFailure("[BaseRepository]", error);
      return false;
    }
  }
}
