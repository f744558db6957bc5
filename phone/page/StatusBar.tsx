import { useEffect, useState } from "react";
import type { Phone } from "../core/Phone";
import { BatteryIcon, MicrophoneIcon, NoNetworkIcon, WifiIcon } from "./icons";

export function StatusBar({ phone }: { phone: Phone }) {
  return (
    <div className="status-bar">
      <span>{useTime()}</span>
      <span className="signs">
        {phone.isRecording && <MicrophoneIcon />}
        {phone.settings.now.online ? <WifiIcon /> : <NoNetworkIcon />}
        <BatteryIcon />
      </span>
    </div>
  );
}

export function useTime(): string {
  const [time, setTime] = useState(clockTime);
  useEffect(() => {
    const timer = setInterval(() => setTime(clockTime()), 1000);
    return () => clearInterval(timer);
  }, []);
  return time;
}

const clock = new Intl.DateTimeFormat("en-GB", { hour: "2-digit", minute: "2-digit" });
const clockTime = () => clock.format();
