import type { RawApiResult } from "./apiTypes";
import { getResponseEnvelope } from "./responseSchemas";

/**
 * Returns whether the response comes from the API server. Gateways and captive portals may respond
 * instead, with any HTTP status, but their responses have no `status` in the body.
 */
export const isServerResponse = ({ data }: RawApiResult): boolean =>
  getResponseEnvelope(data).status !== undefined;
