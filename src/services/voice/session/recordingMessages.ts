import {
  DEFAULT_CHUNK_DURATION,
  DEFAULT_MICROPHONE_ID,
  DEFAULT_MICROPHONE_NAME,
  DEFAULT_MICROPHONE_TYPE,
} from "../../../foundation/appConstants";
import type {
  AudioDeviceInfo,
  AudioRecordingStartResult,
  AudioRecordingStopResult,
} from "../../../foundation/native/QVAudioRecorderModule";
import type { KeyboardInputContext } from "../../../foundation/native/stored/KeyboardInputContext";
import type { VoiceRecorderStateRecord } from "../../../foundation/native/stored/VoiceRecorderStateRecord";
import { VoiceSessionModeEnum } from "../../../foundation/native/stored/voiceEnums";
import type { FinishedRecording } from "../../audio/microphoneRecorderService";
import type { AudioContextRecord } from "../audioContextRecord";
import type { WebSocketQueueItem } from "../socket/TalvoranWebSocketService";
import type {
  EndAudioMessage,
  ModeParameters,
  SetModeConfigMessage,
  VoiceMessageMode,
} from "../socket/voiceMessages";
import type { StartAudioMessage } from "../startAudioMessage";
import type { RecordingSetup } from "./startFacts";

const MODES: Record<VoiceSessionModeEnum, VoiceMessageMode> = {
  [VoiceSessionModeEnum.TRANSCRIPT]: "transcript",
  [VoiceSessionModeEnum.COMMAND]: "ask_anything",
  [VoiceSessionModeEnum.TRANSLATION]: "translation",
};

export function startMessageOf(
  audioId: string,
  native: AudioRecordingStartResult,
  { settings, audioContext }: RecordingSetup,
): StartAudioMessage {
  const isOpus = settings.enableAudioChunkOpus;
  return {
    type: "start_audio",
    audio_id: audioId,
    audio_chunk_time: settings.audioChunkDuration,
    audio_sample_rate: settings.audioSampleRate,
    audio_metadata: {
      audio_duration: DEFAULT_CHUNK_DURATION,
      audio_bitrate: settings.audioBitRate,
      audio_channels: 1,
      audio_sample_rate: settings.audioSampleRate,
      audio_variable_bitrate: false,
      audio_bit_depth: 16,
      need_merge: true,
      audio_format: isOpus ? "ogg" : "wav",
      audio_codec: isOpus ? "opus" : "pcm",
    },
    audio_context: audioContext,
    device_id: native.device_id || DEFAULT_MICROPHONE_ID,
    device_name: native.device_name || DEFAULT_MICROPHONE_NAME,
    device_type: native.device_type || DEFAULT_MICROPHONE_TYPE,
    ...outputFieldsOf(native.output_device),
  };
}

export function modeMessageOf(
  audioId: string,
  mode: VoiceSessionModeEnum,
  facts: RecordingSetup,
): SetModeConfigMessage {
  const parameters = parametersOf(mode, facts);
  return {
    type: "set_mode_config",
    mode: MODES[mode],
    audio_id: audioId,
    ...(parameters && { parameters }),
  };
}

function parametersOf(
  mode: VoiceSessionModeEnum,
  { context, user }: RecordingSetup,
): ModeParameters | undefined {
  if (mode === VoiceSessionModeEnum.COMMAND) return { selected_text: context.selectedText };
  if (mode !== VoiceSessionModeEnum.TRANSLATION) return undefined;
  return { output_language: user?.translation_settings?.target_languages?.[0] ?? "" };
}

/** What was selected when the recording started may be known only now. */
export function refreshQueuedMessages(
  queue: WebSocketQueueItem[],
  audioId: string,
  context: KeyboardInputContext,
  audioContext: AudioContextRecord,
): void {
  const messages = queue.flatMap(({ sessionId, message }) =>
    sessionId === audioId && message ? [message] : [],
  );
  const start = messages.find((message) => message.type === "start_audio");
  if (start) start.audio_context = audioContext;
  const mode = messages.find((message) => message.type === "set_mode_config");
  if (mode && context.voiceSessionMode === VoiceSessionModeEnum.COMMAND) {
    mode.parameters = { selected_text: context.selectedText };
  }
}

export function endMessageOf(
  state: VoiceRecorderStateRecord,
  recording: FinishedRecording,
): EndAudioMessage {
  const now = Date.now();
  const { userOverTime = now } = state;
  return {
    type: "end_audio",
    audio_id: state.audioId ?? "",
    audio_time: recording.audio_time,
    diff: `${now - userOverTime}ms`,
    send_time: now,
    start_recording_time: state.startRecordingTime,
    stop_recording_time: recording.timestamp,
    user_over_time: userOverTime,
    ...audioStartupLatency(state, recording),
    ...outputFieldsOf(state.outputDevice),
  };
}

/** How long the microphone kept the user waiting, as far as it can be told. */
export function audioStartupLatency(
  { userStartTime, startRecordingTime }: VoiceRecorderStateRecord,
  { firstAudioFrameReceivedTime, firstAudioFrameDurationMs }: Partial<AudioRecordingStopResult>,
) {
  if (!userStartTime) return {};
  // A value that is missing makes its sum no number, and that is not above 0.
  const since = (time = Number.NaN, less = 0) => Math.round(time - userStartTime - less);
  const connected = since(startRecordingTime);
  const firstSample = since(firstAudioFrameReceivedTime, firstAudioFrameDurationMs ?? Number.NaN);
  return {
    ...(connected > 0 && { record_pressed_to_audio_stream_connected_latency_ms: connected }),
    ...(firstSample > 0 && { record_pressed_to_first_audio_sample_latency_ms: firstSample }),
  };
}

const outputFieldsOf = (device?: AudioDeviceInfo) =>
  device && {
    output_device_id: device.device_id,
    output_device_name: device.device_name,
    output_device_type: device.device_type,
  };
