/** Which row of a list shows the buttons behind it. There is one at most. */
export class OpenRowState {
  #openRow: { id: string; close(): void } | undefined;

  constructor(private readonly onChange?: (isAnyOpen: boolean) => void) {}

  isAnyOpen(): boolean {
    return this.#openRow !== undefined;
  }

  isOpen(id: string): boolean {
    return this.#openRow?.id === id;
  }

  /** Closes the one before it. */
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
