import type { MicrophoneLatencyResult } from "./measureLatency";

/**
 * Summarizes the rounds in which the microphone delivered audio. Returns null if there were none.
 */
export function summarizeResults(results: MicrophoneLatencyResult[]) {
  const latencies = results.flatMap(({ latencyMs }) => latencyMs ?? []);
  if (latencies.length === 0) return null;
  const sum = latencies.reduce((total, latency) => total + latency, 0);
  return {
    count: latencies.length,
    average: Math.round(sum / latencies.length),
    min: Math.min(...latencies),
    max: Math.max(...latencies),
  };
}
