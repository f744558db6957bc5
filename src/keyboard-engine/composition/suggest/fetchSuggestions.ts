import * as v from "valibot";
import { requestService } from "../../../services/api/requestService";
import { createResponseSchema, dropInvalidEntries } from "../../../services/api/responseSchemas";

export interface SuggestRequest {
  /** The letters or digits that the user has typed. */
  input: string;
  language: string;
  /** The locale, such as "zh-CN". The server's API calls it "variant". */
  variant: string;
  input_method: string;
}

export interface Suggestion {
  text: string;
  /** The server's code for this word, or "" if the server sent none. */
  code: string;
  /** Words to suggest after this one. */
  followUps?: string[];
}

const CandidateSchema = v.union([
  v.pipe(
    v.string(),
    v.transform((text) => ({ text, code: "" })),
  ),
  v.object({ text: v.string(), code: v.nullish(v.string(), "") }),
]);

const SuggestionsResponse = createResponseSchema(
  v.object({
    candidates: v.fallback(dropInvalidEntries(v.array(CandidateSchema)), []),
    follow_ups: v.fallback(dropInvalidEntries(v.record(v.string(), v.array(v.string()))), {}),
  }),
);

/**
 * Requests suggestions for the typed input from the server. Resolves to null if the request fails.
 */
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
