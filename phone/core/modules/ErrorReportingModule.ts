import type { ErrorReportingModuleSpec } from "../../../src/foundation/native/ErrorReportingModule";

/** Reports stay in the phone's log: this phone sends them nowhere. */
export class ErrorReportingModule implements ErrorReportingModuleSpec {
  async send() {}
}
