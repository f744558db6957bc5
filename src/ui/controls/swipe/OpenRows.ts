/** Which row of a list shows the buttons behind it. There is one at most. */
export class OpenRows {
  #open: { id: string; close(): void } | undefined;

  has(id: string): boolean {
    return this.#open?.id === id;
  }

  /** Closes the one before it. */
  add(id: string, close: () => void): void {
    if (!this.has(id)) this.closeAll();
    this.#open = { id, close };
  }

  delete(id: string): void {
    if (this.has(id)) this.#open = undefined;
  }

  closeAll(): void {
    this.#open?.close();
  }
}
