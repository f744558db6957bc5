import { useEffect, useState } from "react";
import type { Phone } from "../core/Phone";
import { BatteryIcon, MicrophoneIcon, NoNetworkIcon, WifiIcon } from "./icons";

export function StatusBar({ phone }: { phone: Phone }) {
  return (
    <div className="status-bar">
      <span>{useClockTime()}</span>
      <span className="signs">
        {phone.isRecording && <MicrophoneIcon />}
        {phone.settings.current.online ? <WifiIcon /> : <NoNetworkIcon />}
        <BatteryIcon />
      </span>
    </div>
  );
}

export function useClockTime(): string {
  const [time, setTime] = useState(formatClockTime);
  useEffect(() => {
    const timer = setInterval(() => setTime(formatClockTime()), 1000);
    return () => clearInterval(timer);
  }, []);
  return time;
}

const clockFormat = new Intl.DateTimeFormat("en-GB", { hour: "2-digit", minute: "2-digit" });
const formatClockTime = () => clockFormat.format();
