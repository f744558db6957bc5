export interface SharedFile {
  title: string;
  path: string;
}

/** The system's sheet that hands a file on to wherever a person wants it. */
export class ShareSheet {
  #current: { file: SharedFile; onClose(): void } | null = null;

  constructor(private readonly onChange: () => void) {}

  get file(): SharedFile | null {
    return this.#current?.file ?? null;
  }

  /** Resolves when it is closed, whatever the person did with the file. */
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
