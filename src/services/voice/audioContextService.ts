import { TALVORAN_APP_ID } from "../../foundation/configConstants";
import { DeviceInfoModule as NativeDeviceInfoModule } from "../../foundation/native/DeviceInfoModule";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { DeviceInfoModule } from "../api/DeviceInfoModule";
import type { AudioContextRecord } from "./audioContextRecord";
import { readKeyboardInputContext } from "./keyboardInputContext";

type DeepPartial<Value> = Value extends object
  ? { [Key in keyof Value]?: DeepPartial<Value[Key]> }
  : Value;
export type MockAudioContext = DeepPartial<AudioContextRecord>;

/**
 * IDs of host apps that are reported to the server as web browsers. Empty, because no mobile
 * browsers have been added yet.
 */
const BROWSER_APP_IDS: readonly string[] = [];
const UNKNOWN_POSITION = { x: 0, y: 0, width: 0, height: 0 };

/** Collects information about the device, the host app and its text field for the server. */
export class AudioContextService {
  #mock?: MockAudioContext;

  /**
   * Overrides parts of the context for dictations into the main app. The onboarding exercises use
   * this to simulate other host apps. Only affects recordings by the app that calls this function,
   * so it has no effect on Android, where the keyboard records during the exercises.
   */
  setMockAudioContext(mock?: MockAudioContext): void {
    this.#mock = mock;
  }

  getMockAudioContext(): MockAudioContext | undefined {
    return this.#mock;
  }

  async getAudioContext(): Promise<AudioContextRecord> {
    const [device, input] = await Promise.all([
      measureTime(readDeviceEnvironment),
      measureTime(readKeyboardInputContext),
    ]);
    const context = input.value ?? {};
    const hostAppId = context.hostAppBundleId ?? "";
    const isOwnApp = hostAppId === TALVORAN_APP_ID;
    const record: AudioContextRecord = {
      device_environment: device.value,
      active_application: describeApp(hostAppId),
      text_insertion_point: describeField(context),
      context_metadata: {
        is_own_application: isOwnApp,
        capture_timestamp: new Date().toISOString(),
        capture_frequency: {
          app_focus_count: input.durationMs,
          input_field_focus_count: input.durationMs,
          system_info_refresh_count: device.durationMs,
        },
      },
    };
    return isOwnApp && this.#mock ? mergeDeep(record, this.#mock) : record;
  }
}

async function measureTime<Value>(
  read: () => Promise<Value>,
): Promise<{ value: Value; durationMs: number }> {
  const startTime = performance.now();
  const value = await read();
  return { value, durationMs: performance.now() - startTime };
}

async function readDeviceEnvironment(): Promise<AudioContextRecord["device_environment"]> {
  const constants = NativeDeviceInfoModule.getConstants();
  const { data } = await DeviceInfoModule.getDeviceInfo();
  return {
    operating_system: constants.systemName,
    os_version: constants.systemVersion,
    architecture: data?.architecture,
    hardware: { cpu_cores: data?.processorCount, memory_bytes: constants.totalMemory },
    locale: data?.preferredLanguage,
    region: data?.regionCode,
    system_uptime_seconds: constants.startupTime,
    device_manufacturer: constants.brand,
    device_model: constants.model,
    app_version: constants.appVersion,
    app_build_number: constants.buildNumber,
  };
}

function describeApp(hostAppId: string): AudioContextRecord["active_application"] {
  const isBrowser = BROWSER_APP_IDS.includes(hostAppId);
  return {
    app_name: "",
    app_identifier: hostAppId,
    window_title: "",
    window_position: UNKNOWN_POSITION,
    app_type: isBrowser ? "web_browser" : "native_app",
    app_metadata: { process_id: 0, app_path: "", window_id: 0 },
    visible_screen_content: "",
    ...(isBrowser && { browser_context: { page_title: "", page_url: "", domain: "" } }),
  };
}

function describeField(context: KeyboardInputContext): AudioContextRecord["text_insertion_point"] {
  const { textBeforeCursor = "", selectedText = "", textAfterCursor = "" } = context;
  return {
    input_area_type: "text_field",
    accessibility_role: "AXTextField",
    position_on_screen: UNKNOWN_POSITION,
    input_capabilities: { is_editable: true, supports_markdown: false },
    cursor_state: {
      cursor_position: context.cursorPosition ?? 0,
      has_text_selected: selectedText !== "",
      selected_text: selectedText,
      text_before_cursor: textBeforeCursor,
      text_after_cursor: textAfterCursor,
      full_field_content: textBeforeCursor + selectedText + textAfterCursor,
    },
    surrounding_context: { text_before_input_area: "", text_after_input_area: "" },
  };
}

/** Returns a copy of `base` with `overrides` applied. Nested objects are merged, not replaced. */
function mergeDeep<Value extends object>(base: Value, overrides: object): Value {
  const mergedEntries = Object.entries(overrides).map(([key, value]) => {
    const baseValue = (base as Record<string, unknown>)[key];
    return [
      key,
      isObject(baseValue) && isObject(value) ? mergeDeep(baseValue, value) : (value ?? baseValue),
    ];
  });
  return { ...base, ...Object.fromEntries(mergedEntries) };
}

const isObject = (value: unknown): value is object => typeof value === "object" && value !== null;

export const audioContextService = new AudioContextService();
