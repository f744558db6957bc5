/** Which row of a list shows the buttons behind it. There is one at most. */
export class OpenRowState {
  #open: { id: string; close(): void } | undefined;

  constructor(private readonly onChange?: (isAnyOpen: boolean) => void) {}

  isAnyOpen(): boolean {
    return this.#open !== undefined;
  }

  has(id: string): boolean {
    return this.#open?.id === id;
  }

  /** Closes the one before it. */
  add(id: string, close: () => void): void {
    if (!this.has(id)) this.closeAll();
    this.#open = { id, close };
    this.onChange?.(true);
  }

  delete(id: string): void {
    if (!this.has(id)) return;
    this.#open = undefined;
    this.onChange?.(false);
  }

  closeAll(): void {
    this.#open?.close();
  }
}
