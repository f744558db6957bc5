import * as v from "valibot";
import { requestService } from "../../api/requestService";
import {
  createResponseSchema,
  dropInvalidEntries,
  optionalOrNull,
} from "../../api/responseSchemas";

const WordSchema = v.looseObject({
  user_dictionary_id: v.union([v.number(), v.string()]),
  term: v.string(),
  /** Whether the server added the word automatically. */
  auto: v.nullish(v.boolean(), false),
});

export type UserDictionaryEntry = v.InferOutput<typeof WordSchema>;

const WordsResponseSchema = createResponseSchema(
  optionalOrNull(v.looseObject({ words: optionalOrNull(dropInvalidEntries(v.array(WordSchema))) })),
);

export const fetchWords = (category?: string) =>
  requestService.fetch("/user/dictionary/list", { params: { category } }, WordsResponseSchema);
