import * as v from "valibot";
import { readable, responseWith } from "../../../services/api/replies";
import { requestService } from "../../../services/api/requestService";

export interface SuggestRequest {
  /** As typed. */
  input: string;
  language: string;
  /** The server's name for the locale. */
  variant: string;
  input_method: string;
}

export interface Suggestion {
  text: string;
  /** The server's own for the word. */
  code: string;
  /** What may come next, once the word is chosen. */
  followUps?: string[];
}

const Word = v.union([
  v.pipe(
    v.string(),
    v.transform((text) => ({ text, code: "" })),
  ),
  v.object({ text: v.string(), code: v.nullish(v.string(), "") }),
]);

const Reply = responseWith(
  v.object({
    candidates: v.fallback(readable(v.array(Word)), []),
    follow_ups: v.fallback(readable(v.record(v.string(), v.array(v.string()))), {}),
  }),
);

/** Words that fit what was typed, or null when the server gave no answer. */
export async function fetchSuggestions(
  request: SuggestRequest,
  signal: AbortSignal,
): Promise<Suggestion[] | null> {
  const reply = await requestService.fetch(
    "/keyboard/suggest",
    { method: "POST", params: { ...request }, signal },
    Reply,
  );
  if (!reply.success) return null;
  const { candidates, follow_ups } = reply.data.data;
  return candidates.map((word) => {
    const followUps = Object.hasOwn(follow_ups, word.text) ? follow_ups[word.text] : undefined;
    return { ...word, ...(followUps && { followUps }) };
  });
}
