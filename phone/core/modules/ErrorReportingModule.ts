import type { ErrorReportingModuleSpec } from "../../../src/foundation/native/ErrorReportingModule";

/** The simulator sends error reports nowhere. They are only in its log. */
export class ErrorReportingModule implements ErrorReportingModuleSpec {
  async send() {}
}
