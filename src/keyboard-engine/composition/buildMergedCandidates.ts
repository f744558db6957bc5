import type { InputMethodCandidate } from "./inputMethodEngineState";

/** The server's, or one that was merged before. */
type Suggestion = Pick<InputMethodCandidate, "text" | "followUps">;

const fromServer = (suggestion: Suggestion): InputMethodCandidate => ({
  ...suggestion,
  source: "server",
  comment: "",
});

/**
 * One list of the engine's candidates and the server's suggestions, each in its own
 * order. A word that both know stands at the engine's place, and the suggestions
 * before it stand before it; one by one they alternate with the engine's.
 */
export function buildMergedCandidates(
  engine: InputMethodCandidate[],
  server: Suggestion[],
): InputMethodCandidate[] {
  if (engine.length === 0) return server.map(fromServer);
  const places = new Map<string, number>();
  for (const [place, { text }] of engine.entries()) {
    if (!places.has(text)) places.set(text, place);
  }

  const merged: InputMethodCandidate[] = [];
  let placed = 0;
  let waiting: InputMethodCandidate[] = [];
  const interleaveUntil = (end: number) => {
    const run = engine.slice(placed, end);
    for (let turn = 0; turn < Math.max(run.length, waiting.length); turn++) {
      merged.push(...run.slice(turn, turn + 1), ...waiting.slice(turn, turn + 1));
    }
    placed = end;
    waiting = [];
  };

  for (const suggestion of server) {
    const place = places.get(suggestion.text);
    const known = place === undefined ? undefined : engine[place];
    if (place === undefined || !known) {
      waiting.push(fromServer(suggestion));
      continue;
    }
    if (place < placed) continue;
    const confirmed: InputMethodCandidate = {
      ...known,
      source: "server",
      followUps: suggestion.followUps,
    };
    if (place === 0) {
      // The engine's first stays first: Space may choose it.
      merged.push(confirmed, ...waiting);
      waiting = [];
    } else {
      interleaveUntil(place);
      merged.push(confirmed);
    }
    placed = place + 1;
  }
  interleaveUntil(engine.length);
  return merged;
}
