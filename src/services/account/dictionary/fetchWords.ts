import * as v from "valibot";
import { optional, readable, responseWith } from "../../api/replies";
import { requestService } from "../../api/requestService";

const Word = v.looseObject({
  user_dictionary_id: v.union([v.number(), v.string()]),
  term: v.string(),
  /** The server has added it by itself. */
  auto: v.nullish(v.boolean(), false),
});

export type UserDictionaryEntry = v.InferOutput<typeof Word>;

const Words = responseWith(optional(v.looseObject({ words: optional(readable(v.array(Word))) })));

export const fetchWords = (category?: string) =>
  requestService.fetch("/user/dictionary/list", { params: { category } }, Words);
