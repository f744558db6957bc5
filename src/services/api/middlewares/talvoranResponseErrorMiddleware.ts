import { convertHexToString } from "../../../foundation/appConstants";
import { TALVORAN_SUPPORT_EMAIL } from "../../../foundation/configConstants";
import { ERROR_MESSAGES, TalvoranErrorCodeEnum } from "../../../foundation/errorMessages";
import { CLOCK_REJECTION_CODE, CLOCK_REJECTION_FIELD } from "../../../foundation/protocol";
import { t } from "../../../i18n/i18n";
import { getTalvoranAPIMessage, getTalvoranErrorMessage } from "../apiMessages";
import type { ApiReplyEnvelope, ResponseMiddleware } from "../apiTypes";
import { isNetworkErrorMessage } from "../isNetworkErrorMessage";
import { isServerResponse } from "../isServerResponse";
import { networkInfoService } from "../networkInfoService";
import { getResponseEnvelope } from "../responseSchemas";
import { securityService } from "../securityService";

const TOKEN_LIMIT_MESSAGE = `Your input has reached the model's token limit. If you believe this is an error, please contact us at ${TALVORAN_SUPPORT_EMAIL}`;

/**
 * Determines whether a request has succeeded. If it has failed, sets the error message for the
 * user.
 */
export function talvoranResponseErrorMiddleware(): ResponseMiddleware {
  const middleware: ResponseMiddleware = async (result) => {
    const { response } = result;
    if (response && !response.ok) {
      result.success = false;
      // The body of an error response may not be JSON.
      result.data ||= await response.json().catch(() => ({}));
      result.error ||= getResponseEnvelope(result.data).error || result.data;
    }
    // Without a URL, the request was never sent. `message` already contains the reason.
    if (!result.options.url) return result;

    const serverTime = Date.parse(response?.headers.get("Date") ?? "");
    const body = getResponseEnvelope(result.data);
    if (serverTime && isServerResponse(result)) securityService.updateServerTime(serverTime);
    if (response?.status === 418 && serverTime) await correctClockIfRejected(serverTime, body);
    if (body.status && body.status !== "OK") result.success = false;
    if (response?.status === 413) result.message = TOKEN_LIMIT_MESSAGE;
    else if (!result.success && result.data) result.message = getResponseErrorMessage(body);
    else if (!result.success) result.message = getErrorMessage(result.error);
    return result;
  };
  middleware.displayName = "TalvoranResponseErrorMiddleware";
  return middleware;
}

/**
 * If the server has rejected the request because of a wrong clock, corrects the time of future
 * signatures.
 */
async function correctClockIfRejected(serverTime: number, body: ApiReplyEnvelope): Promise<void> {
  const field = convertHexToString(CLOCK_REJECTION_FIELD);
  const code = convertHexToString(CLOCK_REJECTION_CODE);
  const isClockRejection = [body.data, body.detail].some(
    (part) => String((part as Record<string, unknown> | undefined)?.[field]) === code,
  );
  if (isClockRejection) await securityService.setAPIFetchTimeDiffByServerTime(serverTime);
}

/**
 * Messages that report success. Some error responses contain one, but it must not be shown as the
 * error message.
 */
const SUCCESS_MESSAGE_PATTERN = /^(ok|success)$/i;

function getResponseErrorMessage(body: ApiReplyEnvelope): string {
  const text = getTalvoranAPIMessage(body);
  return text && !SUCCESS_MESSAGE_PATTERN.test(text)
    ? text
    : getTalvoranErrorMessage(TalvoranErrorCodeEnum.FETCH_DATA_ERROR);
}

function getErrorMessage(error: unknown): string {
  const { name, message } = error instanceof Error ? error : { name: "", message: "" };
  switch (name) {
    case "AbortError":
      return "manual aborted request.";
    case "TimeoutError":
      return t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED);
    case "SSEError":
      return (
        message ||
        getTalvoranErrorMessage(
          TalvoranErrorCodeEnum.FETCH_DATA_ERROR,
          t(ERROR_MESSAGES.SOMETHING_WENT_WRONG),
        )
      );
    case "TypeError":
      return getNetworkErrorMessage(message);
    default:
      return getTalvoranErrorMessage(TalvoranErrorCodeEnum.FETCH_OTHER_ERROR);
  }
}

function getNetworkErrorMessage(message: string): string {
  if (!networkInfoService.isNetworkConnected) return t(ERROR_MESSAGES.NO_INTERNET_CONNECTION);
  if (message && !isNetworkErrorMessage(message)) {
    return message.includes("timeout") ? t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED) : message;
  }
  return getTalvoranErrorMessage(TalvoranErrorCodeEnum.FETCH_OTHER_ERROR);
}
