/** The configuration of a librime schema, reduced to the settings in which the keyboards differ. */
export interface RimeSchema {
  id: string;
  /**
   * How librime finds candidates. "script" combines words into sentences, with the longest words
   * first. "table" looks up the whole input as one code, and combines words only if
   * `enable_sentence` is true. Null finds no candidates.
   */
  translator: "script" | "table" | null;
  /** The `speller` section of librime's configuration. */
  speller?: object;
  /** Additional settings for the `translator` section. */
  translation?: object;
  filters?: string[];
  /** Additional sections of the configuration, by name. */
  sections?: object;
  /** Returns the rows of the schema's dictionary: word, code and weight. */
  createRows?: () => DictionaryRow[];
  /** Returns the contents of additional files for the same folder, by file name. */
  createFiles?: () => Record<string, string>;
  /** Test for the built schema: typing these keys must produce this word as the first candidate. */
  probe?: [keys: string, word: string];
}

export type DictionaryRow = readonly [word: string, code: string, weight: number];

/**
 * Returns the contents of the schema's files, by file name. librime expects YAML, and JSON is valid
 * YAML.
 */
export function createSchemaFiles(schema: RimeSchema): Record<string, string> {
  const { id, translator, createRows, createFiles } = schema;
  const config = {
    schema: { schema_id: id, name: id, version: "1" },
    engine: {
      // Don't add other processors. They would use digits and punctuation marks to turn pages and
      // select candidates.
      processors: translator ? ["speller", "express_editor"] : [],
      segmentors: translator ? ["abc_segmentor", "fallback_segmentor"] : ["fallback_segmentor"],
      translators: translator ? [`${translator}_translator`] : [],
      filters: schema.filters ?? [],
    },
    speller: schema.speller,
    translator: {
      dictionary: id,
      prism: id,
      // Don't let librime learn from the user. It would store typed words on the disk and change
      // the order of the candidates.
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

/**
 * Formats a dictionary file. Each combination of word and code must be unique, because librime uses
 * only the first row.
 */
function formatDictionary(name: string, rows: DictionaryRow[]): string {
  const header = `---\nname: ${name}\nversion: "1"\nsort: by_weight\nuse_preset_vocabulary: false\n...\n`;
  return `${header}${rows.map((row) => row.join("\t")).join("\n")}\n`;
}
