import { useEffect } from "react";
import { audioContextService } from "../../../../services/voice/audioContextService";

/**
 * Makes the main app's dictation requests report the given app as the host app until the calling
 * component unmounts. Has no effect on Android, where the keyboard sends the requests.
 */
export function useMockHostApp(app_name: string, app_identifier: string): void {
  useEffect(() => {
    audioContextService.setMockAudioContext({ active_application: { app_name, app_identifier } });
    return () => audioContextService.setMockAudioContext();
  }, [app_name, app_identifier]);
}
