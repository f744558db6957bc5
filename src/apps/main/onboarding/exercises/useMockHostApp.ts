import { useEffect } from "react";
import { audioContextService } from "../../../../services/voice/audioContextService";

/** While the step is shown, this app's own recordings speak as if from that app. */
export function useMockHostApp(app_name: string, app_identifier: string): void {
  useEffect(() => {
    audioContextService.setMockAudioContext({ active_application: { app_name, app_identifier } });
    return () => audioContextService.setMockAudioContext();
  }, [app_name, app_identifier]);
}
