import { requestService } from "./requestService";

/** Sends telemetry. `info` must already be encrypted. */
export const sendMetrics = (info: unknown) =>
  requestService.fetch("/app/metrics_mp", { method: "POST", params: { info } });
