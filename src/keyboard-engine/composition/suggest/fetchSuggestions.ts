import * as v from "valibot";
import { requestService } from "../../../services/api/requestService";
import { dropInvalidEntries, responseWith } from "../../../services/api/responseSchemas";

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

const CandidateSchema = v.union([
  v.pipe(
    v.string(),
    v.transform((text) => ({ text, code: "" })),
  ),
  v.object({ text: v.string(), code: v.nullish(v.string(), "") }),
]);

const SuggestionsResponse = responseWith(
  v.object({
    candidates: v.fallback(dropInvalidEntries(v.array(CandidateSchema)), []),
    follow_ups: v.fallback(dropInvalidEntries(v.record(v.string(), v.array(v.string()))), {}),
  }),
);

/** Words that fit what was typed, or null when the server gave no answer. */
export async function fetchSuggestions(
  request: SuggestRequest,
  signal: AbortSignal,
): Promise<Suggestion[] | null> {
  const response = await requestService.fetch(
    "/keyboard/suggest",
    { method: "POST", params: { ...request }, signal },
    SuggestionsResponse,
  );
  if (!response.success) return null;
  const { candidates, follow_ups } = response.data.data;
  return candidates.map((candidate) => {
    const followUps = Object.hasOwn(follow_ups, candidate.text)
      ? follow_ups[candidate.text]
      : undefined;
    return { ...candidate, ...(followUps && { followUps }) };
  });
}
