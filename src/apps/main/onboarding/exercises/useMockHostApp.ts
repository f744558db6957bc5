import { useEffect } from "react";
import { audioContextService } from "../../../../services/voice/audioContextService";

/**
 * While the calling component is mounted, the server is told that dictations into the main app come
 * from this host app.
 */
export function useMockHostApp(app_name: string, app_identifier: string): void {
  useEffect(() => {
    audioContextService.setMockAudioContext({ active_application: { app_name, app_identifier } });
    return () => audioContextService.setMockAudioContext();
  }, [app_name, app_identifier]);
}
