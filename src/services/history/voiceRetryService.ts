import * as v from "valibot";
import { capture } from "../../foundation/capture";
import { EventEmitter } from "../../foundation/EventEmitter";
import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import { FormData } from "../../foundation/native/network";
import type { ImportantNotification } from "../../foundation/native/stored/ImportantNotification";
import type { VoiceErrorDetails } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import {
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { cleanMarkdownText } from "../../foundation/text/cleanMarkdownText";
import { parseImportantNotification } from "../../foundation/text/importantNotification";
import { t } from "../../i18n/i18n";
import { getTalvoranAPIMessage } from "../api/apiMessages";
import { importantNotificationReader } from "../api/importantNotificationReader";
import { isUnreachable } from "../api/isUnreachable";
import { networkInfoService } from "../api/networkInfoService";
import { findSoundFile, type SoundFile } from "../audio/files/findSoundFile";
import { debugFileService } from "../debugLog/debugFileService";
import { uploadRecording } from "./uploadRecording";
import type { VoiceHistoryModel, VoiceHistoryValues } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";

const { NETWORK_ERROR, WEBSOCKET_ERROR, UNKNOWN_ERROR } = VoiceRecorderErrorTypeEnum;

export interface VoiceRetryOptions {
  abortController?: AbortController;
  /** Where the recording lies, when the row's own path is not to be used. */
  wavFilePath?: string;
  oggFilePath?: string;
  /** In seconds, for a recording that has just ended: its row may not know it yet. */
  duration?: number;
  /** False for a caller that writes the row itself. */
  updateHistory?: boolean;
  /** May add fields; what it returns is sent. */
  buildFormData?(form: FormData): FormData;
}

export interface VoiceRetrySuccess {
  success: true;
  timestamp: number;
  status: VoiceRecorderStatusEnum.SUCCESS;
  debug?: unknown;
  audioId: string;
  sessionMode: VoiceSessionModeEnum | null;
  /** As the server sent it. */
  refinedText: string;
}

export interface VoiceRetryFailure {
  success: false;
  timestamp: number;
  status: VoiceRecorderStatusEnum.ERROR;
  errorType: VoiceRecorderErrorTypeEnum;
  errorDetails: VoiceErrorDetails;
  audioId?: string;
  importantNotification?: ImportantNotification;
}

export type VoiceRetryResult = VoiceRetrySuccess | VoiceRetryFailure;

export interface VoiceRetryStart {
  timestamp: number;
  audioId: string | null;
  status: VoiceRecorderStatusEnum.PROCESSING;
}

export type VoiceRetryChange = VoiceRetryStart | VoiceRetryResult;

type UploadResult = Awaited<ReturnType<typeof uploadRecording>>;

/** Sends a stored recording to the server again, for a row of the history or a running dictation. */
export class VoiceRetryService extends EventEmitter<{
  /** At the start of an upload, and with its result. */
  onRetryHistoryChange: [row: VoiceHistoryModel, change: VoiceRetryChange];
}> {
  /** By audio id; a later upload of the same recording takes the place of an earlier one. */
  readonly abortControllers = new Map<string, AbortController>();

  buildSuccessResult(
    fields: Omit<VoiceRetrySuccess, "success" | "timestamp" | "status">,
  ): VoiceRetrySuccess {
    return {
      success: true,
      timestamp: Date.now(),
      status: VoiceRecorderStatusEnum.SUCCESS,
      ...fields,
    };
  }

  buildErrorResult(fields: Partial<VoiceRetryFailure> = {}): VoiceRetryFailure {
    return {
      success: false,
      timestamp: Date.now(),
      status: VoiceRecorderStatusEnum.ERROR,
      errorType: UNKNOWN_ERROR,
      errorDetails: { code: -1, message: t(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT) },
      ...fields,
    };
  }

  async retryByHistoryId(id: string, options?: VoiceRetryOptions): Promise<VoiceRetryResult> {
    return this.retryByHistoryItem(await voiceHistoryService.getHistoryById(id), options);
  }

  /** Never rejects. */
  readonly retryByHistoryItem = capture<
    VoiceRetryService,
    [item: VoiceHistoryModel | null, options?: VoiceRetryOptions],
    VoiceRetryResult
  >(
    (service, [item]) => {
      if (!item) return;
      const { id, audio_id: audioId } = item;
      const status = VoiceRecorderStatusEnum.PROCESSING;
      service.emit("onRetryHistoryChange", item, { timestamp: Date.now(), audioId, status });
      log("retryByHistoryItem start", { id, audioId });
    },
    (service, result, [item]) => {
      if (!item) return;
      service.emit("onRetryHistoryChange", item, result);
      // Without the words: they may be a password.
      log("retryByHistoryItem result", { ...result, refinedText: undefined, debug: undefined });
    },
  )(async function (item, options = {}) {
    const audioId = item?.audio_id ?? undefined;
    const fail = (errorType: VoiceRecorderErrorTypeEnum, text: string) =>
      this.buildErrorResult({ errorType, errorDetails: { code: -1, message: t(text) }, audioId });

    if (!item || !audioId || !item.audio_local_path) {
      return fail(UNKNOWN_ERROR, ERROR_MESSAGES.NO_AUDIO_FILE);
    }
    if (!networkInfoService.isNetworkConnected) {
      return fail(NETWORK_ERROR, ERROR_MESSAGES.NO_INTERNET_CONNECTION);
    }
    const { abortController = new AbortController(), updateHistory = true } = options;
    this.abortControllers.set(audioId, abortController);
    try {
      const { oggFilePath, wavFilePath } = options;
      const recording = await findSoundFile(oggFilePath || wavFilePath || item.audio_local_path);
      if (!recording) return fail(UNKNOWN_ERROR, ERROR_MESSAGES.NO_AUDIO_FILE);
      const duration = options.duration ?? item.duration;
      const form = buildForm(item, recording, duration);
      log("retryByHistoryItem fetch start", { audioId, ...recording });
      const reply = await uploadRecording(
        options.buildFormData?.(form) ?? form,
        abortController.signal,
        duration ?? 0,
      );
      if (updateHistory) writeOutcome(item, reply);
      if (!reply.success) {
        const { success, data, message, error } = reply;
        log("retryByHistoryItem fetch error", { success, data, message, error: namesOf(error) });
        return this.buildErrorResult({ ...describeFailure(reply), audioId });
      }
      return this.buildSuccessResult({
        debug: reply.data.debug,
        audioId,
        sessionMode: item.mode,
        refinedText: reply.data.data.refine_text,
      });
    } catch (error) {
      log("retry error", namesOf(error));
      return fail(UNKNOWN_ERROR, ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT);
    } finally {
      if (this.abortControllers.get(audioId) === abortController) {
        this.abortControllers.delete(audioId);
      }
    }
  });

  async cancelByHistoryId(id: string): Promise<void> {
    const row = await voiceHistoryService.getHistoryById(id);
    if (row?.audio_id) await this.cancelByAudioId(row.audio_id);
  }

  async cancelByAudioId(audioId: string): Promise<void> {
    this.abortControllers.get(audioId)?.abort();
    this.abortControllers.delete(audioId);
  }
}

/** For staff accounts only; nobody waits for it. */
function log(what: string, content: unknown): void {
  fireAndForget(debugFileService.saveLog({ type: `VoiceRetryService: ${what}`, content }));
}

function buildForm(
  item: VoiceHistoryModel,
  { path, kind: format }: SoundFile,
  duration: number | null,
): FormData {
  const form = new FormData();
  form.append("audio_id", item.audio_id ?? "");
  form.append("audio_file", {
    uri: `file://${path}`,
    name: `audio.${format}`,
    type: `audio/${format}`,
  });
  form.append("audio_context", JSON.stringify(item.audio_context ?? {}));
  form.append(
    "audio_metadata",
    JSON.stringify({
      ...item.audio_metadata,
      audio_codec: format === "ogg" ? "opus" : "pcm",
      audio_format: format,
      audio_duration: duration ?? undefined,
      need_merge: false,
    }),
  );
  form.append("send_time", String(Date.now()));
  form.append("is_retry", "true");
  const [mode, parameters] = modeOf(item);
  if (mode) form.append("mode", mode);
  if (parameters) form.append("parameters", JSON.stringify(parameters));
  return form;
}

/** What the server calls the mode, and what it has to know for it. */
function modeOf(item: VoiceHistoryModel): [mode?: string, parameters?: object] {
  switch (item.mode) {
    case VoiceSessionModeEnum.TRANSCRIPT:
      return ["transcript"];
    case VoiceSessionModeEnum.TRANSLATION:
      return ["translation", item.mode_meta ?? {}];
    case VoiceSessionModeEnum.COMMAND: {
      const { selected_text } = item.audio_context?.text_insertion_point?.cursor_state ?? {};
      return ["ask_anything", { selected_text, ...item.mode_meta }];
    }
    case null:
      return [];
  }
}

/** The result does not wait for it; the history tells when the row has changed. */
function writeOutcome(item: VoiceHistoryModel, reply: UploadResult): void {
  const changes = reply.success ? successOf(item, reply) : { status: "error" as const };
  fireAndForget(voiceHistoryService.updateHistoryById(item.id, changes));
}

function successOf(
  item: VoiceHistoryModel,
  { data: { data, debug } }: UploadResult & { success: true },
): VoiceHistoryValues {
  const text = data.refine_text;
  const isMarkdown = item.mode === VoiceSessionModeEnum.COMMAND;
  return {
    status: "transcript",
    // Words that the row has are worth more than none.
    ...((text || !item.refined_text) && {
      refined_text: isMarkdown ? cleanMarkdownText(text) : text,
    }),
    ...(!item.debug_info && { debug_info: { debug } }),
  };
}

/** The cause of a failure may be an error or whatever the server calls one. */
function namesOf(error: unknown): { name: string; message: string } {
  const { name = "", message = "" } = Object(error) as { name?: unknown; message?: unknown };
  return { name: String(name), message: String(message) };
}

/** What the user is told. The first case that fits counts. */
function describeFailure({ data, error, message }: UploadResult): Partial<VoiceRetryFailure> {
  const { name, message: cause } = namesOf(error);
  const failure = (errorType: VoiceRecorderErrorTypeEnum, text: string) => ({
    errorType,
    errorDetails: { code: -1, message: text },
  });

  if (name === "AbortError" || message.includes("aborted")) {
    return failure(NETWORK_ERROR, t(ERROR_MESSAGES.TRANSCRIPT_FAILED));
  }
  if (name === "TimeoutError" || cause.includes("timeout")) {
    return failure(NETWORK_ERROR, t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED));
  }
  const importantNotification = noticeIn(data);
  const notice = importantNotification && parseImportantNotification(importantNotification);
  if (notice?.display) {
    const { title, description } = notice.display;
    const text = [title, description].filter(Boolean).join("\n");
    return { ...failure(WEBSOCKET_ERROR, text), importantNotification };
  }
  if (getTalvoranAPIMessage(data)) return failure(WEBSOCKET_ERROR, message);
  const hasNoServer = name === "TypeError" && isUnreachable(cause);
  if (hasNoServer || !networkInfoService.isNetworkConnected) {
    return failure(NETWORK_ERROR, t(ERROR_MESSAGES.POOR_INTERNET_CONNECTED));
  }
  return failure(
    UNKNOWN_ERROR,
    t(
      name === "TypeError" ? ERROR_MESSAGES.TRANSCRIPT_FAILED : ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT,
    ),
  );
}

const Refusal = v.looseObject({ important_notification: importantNotificationReader });

function noticeIn(reply: unknown): ImportantNotification | undefined {
  const { success, output } = v.safeParse(Refusal, reply);
  return success ? output.important_notification : undefined;
}

export const voiceRetryService = new VoiceRetryService();
