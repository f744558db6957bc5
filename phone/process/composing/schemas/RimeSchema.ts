/** How librime composes with one keyboard, as far as the schemas differ. */
export interface RimeSchema {
  id: string;
  /** Words by code, longest first and with sentences (script), or the whole code at once (table). */
  translator: "script" | "table" | null;
  /** What librime's own configuration calls so. */
  speller?: object;
  translation?: object;
  filters?: string[];
  /** Further sections, by name. */
  sections?: object;
  /** A dictionary of our own: each row is word, code and weight. */
  createRows?: () => DictionaryRow[];
  /** Further files in the same folder, by name. */
  createFiles?: () => Record<string, string>;
  /** Keys as librime gets them, and the first word that they must give. */
  probe?: [keys: string, word: string];
}

export type DictionaryRow = readonly [word: string, code: string, weight: number];

/** A schema's files by name. librime reads YAML, and JSON is a part of that. */
export function createSchemaFiles(schema: RimeSchema): Record<string, string> {
  const { id, translator, createRows, createFiles } = schema;
  const config = {
    schema: { schema_id: id, name: id, version: "1" },
    engine: {
      // Any other processor would let digits and marks turn pages and choose.
      processors: translator ? ["speller", "express_editor"] : [],
      segmentors: translator ? ["abc_segmentor", "fallback_segmentor"] : ["fallback_segmentor"],
      translators: translator ? [`${translator}_translator`] : [],
      filters: schema.filters ?? [],
    },
    speller: schema.speller,
    translator: {
      dictionary: id,
      prism: id,
      // What is typed stays off the disk, and candidates keep their order.
      enable_user_dict: false,
      ...schema.translation,
    },
    ...schema.sections,
  };
  return {
    [`${id}.schema.yaml`]: JSON.stringify(config, null, 1),
    ...(createRows && { [`${id}.dict.yaml`]: formatDictionary(id, createRows()) }),
    ...createFiles?.(),
  };
}

/** Of two rows with the same word and code librime counts the first: each pair must be there once. */
function formatDictionary(name: string, rows: DictionaryRow[]): string {
  const header = `---\nname: ${name}\nversion: "1"\nsort: by_weight\nuse_preset_vocabulary: false\n...\n`;
  return `${header}${rows.map((row) => row.join("\t")).join("\n")}\n`;
}
