import type { ErrorReportingModuleSpec } from "../../../src/foundation/native/ErrorReportingModule";

/** Discards error reports. The calls are visible in the simulator's log. */
export class ErrorReportingModule implements ErrorReportingModuleSpec {
  async send() {}
}
