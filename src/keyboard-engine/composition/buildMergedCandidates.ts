import type { InputMethodCandidate } from "./inputMethodEngineState";

/** A suggestion from the server, or a displayed candidate that was created from one. */
type ServerSuggestion = Pick<InputMethodCandidate, "text" | "followUps">;

const createServerCandidate = (suggestion: ServerSuggestion): InputMethodCandidate => ({
  ...suggestion,
  source: "server",
  comment: "",
});

/**
 * Interleaves the engine's candidates with the server's suggestions. The engine's order never
 * changes, and its first candidate stays first. Suggestions that the engine has found as well
 * aren't added again.
 */
export function buildMergedCandidates(
  engineCandidates: InputMethodCandidate[],
  suggestions: ServerSuggestion[],
): InputMethodCandidate[] {
  if (engineCandidates.length === 0) return suggestions.map(createServerCandidate);
  const engineIndexes = new Map<string, number>();
  for (const [index, { text }] of engineCandidates.entries()) {
    if (!engineIndexes.has(text)) engineIndexes.set(text, index);
  }

  const merged: InputMethodCandidate[] = [];
  let nextEngineIndex = 0;
  let pendingCandidates: InputMethodCandidate[] = [];
  const interleaveUntil = (end: number) => {
    const unmergedCandidates = engineCandidates.slice(nextEngineIndex, end);
    for (
      let offset = 0;
      offset < Math.max(unmergedCandidates.length, pendingCandidates.length);
      offset++
    ) {
      merged.push(
        ...unmergedCandidates.slice(offset, offset + 1),
        ...pendingCandidates.slice(offset, offset + 1),
      );
    }
    nextEngineIndex = end;
    pendingCandidates = [];
  };

  for (const suggestion of suggestions) {
    const engineIndex = engineIndexes.get(suggestion.text);
    const engineCandidate = engineIndex === undefined ? undefined : engineCandidates[engineIndex];
    if (engineIndex === undefined || !engineCandidate) {
      pendingCandidates.push(createServerCandidate(suggestion));
      continue;
    }
    if (engineIndex < nextEngineIndex) continue;
    const confirmedCandidate: InputMethodCandidate = {
      ...engineCandidate,
      source: "server",
      followUps: suggestion.followUps,
    };
    if (engineIndex === 0) {
      // Keep the engine's first candidate first, because the space bar may commit it.
      merged.push(confirmedCandidate, ...pendingCandidates);
      pendingCandidates = [];
    } else {
      interleaveUntil(engineIndex);
      merged.push(confirmedCandidate);
    }
    nextEngineIndex = engineIndex + 1;
  }
  interleaveUntil(engineCandidates.length);
  return merged;
}
