export interface SharedFile {
  title: string;
  path: string;
}

/** The system's sheet that hands a file on to wherever a person wants it. */
export class ShareSheet {
  #open: { file: SharedFile; closed(): void } | null = null;

  constructor(private readonly changed: () => void) {}

  get file(): SharedFile | null {
    return this.#open?.file ?? null;
  }

  /** Resolves when it is closed, whatever the person did with the file. */
  show(file: SharedFile): Promise<void> {
    this.close();
    return new Promise((closed) => {
      this.#open = { file, closed };
      this.changed();
    });
  }

  close(): void {
    this.#open?.closed();
    this.#open = null;
    this.changed();
  }
}
