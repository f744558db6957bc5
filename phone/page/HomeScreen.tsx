import type { ForegroundApp } from "../contract";
import type { Phone } from "../core/Phone";
import talvoranIcon from "./icon.svg";
import { NotesAppIcon } from "./icons";
import { useClockTime } from "./StatusBar";

export function HomeScreen({ phone }: { phone: Phone }) {
  const date = new Date().toLocaleDateString("en-GB", {
    weekday: "long",
    day: "numeric",
    month: "long",
  });
  return (
    <div className="home">
      <div className="clock">{useClockTime()}</div>
      <div className="date">{date}</div>
      <div className="dock">
        <AppIcon phone={phone} app="notes" name="Notes">
          <NotesAppIcon />
        </AppIcon>
        <AppIcon phone={phone} app="main" name="Talvoran">
          <img src={talvoranIcon} alt="" />
        </AppIcon>
      </div>
    </div>
  );
}

function AppIcon(props: {
  phone: Phone;
  app: ForegroundApp;
  name: string;
  children: React.ReactNode;
}) {
  return (
    <button type="button" onClick={() => props.phone.showApp(props.app)}>
      {props.children}
      {props.name}
    </button>
  );
}
