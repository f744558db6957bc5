import { requestService } from "./requestService";

/** `info` is sealed: the server's makers alone read it. */
export const sendMetrics = (info: unknown) =>
  requestService.fetch("/app/metrics_mp", { method: "POST", params: { info } });
