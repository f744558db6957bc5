/** Tracks which row of a list is swiped open. Only one row can be open at a time. */
export class OpenRowState {
  #openRow: { id: string; close(): void } | undefined;

  constructor(private readonly onChange?: (isAnyOpen: boolean) => void) {}

  isAnyOpen(): boolean {
    return this.#openRow !== undefined;
  }

  isOpen(id: string): boolean {
    return this.#openRow?.id === id;
  }

  /** Marks this row as open, and closes the row that was open before. */
  setOpen(id: string, close: () => void): void {
    if (!this.isOpen(id)) this.closeAll();
    this.#openRow = { id, close };
    this.onChange?.(true);
  }

  setClosed(id: string): void {
    if (!this.isOpen(id)) return;
    this.#openRow = undefined;
    this.onChange?.(false);
  }

  closeAll(): void {
    this.#openRow?.close();
  }
}
