import type {
  CategoryData,
  CategorySnapshot,
} from "../../../foundation/native/stored/ClientSettings";

export type PushResult =
  | { type: "stored"; updatedAt: number; data: CategoryData }
  /** The server has newer settings. `data` contains them. */
  | { type: "conflict"; updatedAt: number; data: CategoryData }
  | { type: "failed" };

/** Sends, merges and completes the settings of one category. */
export interface CategoryHandler {
  push(localUpdatedAt: number, intendedData: CategoryData): Promise<PushResult>;
  /**
   * Applies an edit to the server's data. The edit is the difference between `baseData` and
   * `intended`.
   */
  rebase(edit: {
    baseData: CategoryData;
    intended: CategoryData;
    serverData: CategoryData;
  }): CategoryData;
  /** Can add missing values to the server's settings. */
  hydrate(snapshot: CategorySnapshot): Promise<CategorySnapshot>;
}
