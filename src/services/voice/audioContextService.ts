import { TALVORAN_APP_ID } from "../../foundation/configConstants";
import { DeviceInfoModule as Phone } from "../../foundation/native/DeviceInfoModule";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { DeviceInfoModule } from "../api/DeviceInfoModule";
import type { AudioContextRecord } from "./audioContextRecord";
import { readKeyboardInputContext } from "./keyboardInputContext";

type DeepPartial<Value> = Value extends object
  ? { [Key in keyof Value]?: DeepPartial<Value[Key]> }
  : Value;
export type MockAudioContext = DeepPartial<AudioContextRecord>;

/** Hosts that are told with their page; none are known on phones. */
const BROWSER_APP_IDS: readonly string[] = [];
const NOWHERE = { x: 0, y: 0, width: 0, height: 0 };

/** Tells the server where the words of a recording are going. */
export class AudioContextService {
  #mock?: MockAudioContext;

  /** The practice screens of the onboarding speak as if from another app. */
  setMockAudioContext(mock?: MockAudioContext): void {
    this.#mock = mock;
  }

  getMockAudioContext(): MockAudioContext | undefined {
    return this.#mock;
  }

  async getAudioContext(): Promise<AudioContextRecord> {
    const [device, input] = await Promise.all([timed(readDevice), timed(readKeyboardInputContext)]);
    const context = input.value ?? {};
    const app = context.hostAppBundleId ?? "";
    const isOwnApp = app === TALVORAN_APP_ID;
    const record: AudioContextRecord = {
      device_environment: device.value,
      active_application: describeApp(app),
      text_insertion_point: describeField(context),
      context_metadata: {
        is_own_application: isOwnApp,
        capture_timestamp: new Date().toISOString(),
        capture_frequency: {
          app_focus_count: input.time,
          input_field_focus_count: input.time,
          system_info_refresh_count: device.time,
        },
      },
    };
    return isOwnApp && this.#mock ? overlay(record, this.#mock) : record;
  }
}

async function timed<Value>(read: () => Promise<Value>): Promise<{ value: Value; time: number }> {
  const begin = performance.now();
  const value = await read();
  return { value, time: performance.now() - begin };
}

async function readDevice(): Promise<AudioContextRecord["device_environment"]> {
  const phone = Phone.getConstants();
  const { data } = await DeviceInfoModule.getDeviceInfo();
  return {
    operating_system: phone.systemName,
    os_version: phone.systemVersion,
    architecture: data?.architecture,
    hardware: { cpu_cores: data?.processorCount, memory_bytes: phone.totalMemory },
    locale: data?.preferredLanguage,
    region: data?.regionCode,
    system_uptime_seconds: phone.startupTime,
    device_manufacturer: phone.brand,
    device_model: phone.model,
    app_version: phone.appVersion,
    app_build_number: phone.buildNumber,
  };
}

function describeApp(app: string): AudioContextRecord["active_application"] {
  const isBrowser = BROWSER_APP_IDS.includes(app);
  return {
    app_name: "",
    app_identifier: app,
    window_title: "",
    window_position: NOWHERE,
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
    position_on_screen: NOWHERE,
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

/** Path by path: a record inside a record is merged, not replaced. */
function overlay<Value extends object>(base: Value, over: object): Value {
  const merged = Object.entries(over).map(([key, value]) => {
    const below = (base as Record<string, unknown>)[key];
    return [key, isRecord(below) && isRecord(value) ? overlay(below, value) : (value ?? below)];
  });
  return { ...base, ...Object.fromEntries(merged) };
}

const isRecord = (value: unknown): value is object => typeof value === "object" && value !== null;

export const audioContextService = new AudioContextService();
