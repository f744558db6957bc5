interface ScreenPosition {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * Describes the device, the host app and the text field of a dictation. This record is sent to the
 * server and stored in the history.
 */
export interface AudioContextRecord {
  device_environment: {
    operating_system: string;
    os_version: string;
    architecture?: string;
    hardware: { cpu_cores?: number; memory_bytes: number };
    locale?: string;
    region?: string;
    /** Despite its name, this is the time when the app was started. */
    system_uptime_seconds: number;
    device_manufacturer: string;
    device_model: string;
    app_version: string;
    app_build_number: string;
  };
  active_application: {
    app_name: string;
    app_identifier: string;
    window_title: string;
    window_position: ScreenPosition;
    app_type: "native_app" | "web_browser";
    app_metadata: { process_id: number; app_path: string; window_id: number };
    visible_screen_content: string;
    browser_context?: { page_title: string; page_url: string; domain: string };
  };
  text_insertion_point: {
    input_area_type: string;
    accessibility_role: string;
    position_on_screen: ScreenPosition;
    input_capabilities: { is_editable: boolean; supports_markdown: boolean };
    cursor_state: {
      cursor_position: number;
      has_text_selected: boolean;
      selected_text: string;
      text_before_cursor: string;
      text_after_cursor: string;
      full_field_content: string;
    };
    surrounding_context: { text_before_input_area: string; text_after_input_area: string };
  };
  context_metadata: {
    is_own_application: boolean;
    capture_timestamp: string;
    /** Despite their names, these fields contain how many milliseconds it took to read the data. */
    capture_frequency: {
      app_focus_count: number;
      input_field_focus_count: number;
      system_info_refresh_count: number;
    };
  };
}
