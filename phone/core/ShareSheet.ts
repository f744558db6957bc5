export interface SharedFile {
  title: string;
  path: string;
}

/** Android's share sheet, in which the user chooses what to do with a file. */
export class ShareSheet {
  #current: { file: SharedFile; onClose(): void } | null = null;

  constructor(private readonly onChange: () => void) {}

  get file(): SharedFile | null {
    return this.#current?.file ?? null;
  }

  /**
   * Opens the share sheet. Resolves when it is closed, whether or not the user has shared the file.
   */
  show(file: SharedFile): Promise<void> {
    this.close();
    return new Promise((onClose) => {
      this.#current = { file, onClose };
      this.onChange();
    });
  }

  close(): void {
    this.#current?.onClose();
    this.#current = null;
    this.onChange();
  }
}
