import type { ReactNode } from "react";
import type { SettingsChange } from "../contract";
import type { Phone, SettingsPage } from "../core/Phone";
import talvoranIcon from "./icon.svg";
import { BackIcon } from "./icons";
import { keepFocus } from "./keepFocus";
import "./system-settings.css";

const TITLES: Record<SettingsPage, string> = {
  app: "App info",
  keyboards: "On-screen keyboard",
  network: "Network",
  notifications: "Notifications",
};

const WARNING =
  "Talvoran will see everything you type with it, passwords and card numbers too. Switch it on?";

/** The system's own settings, as far as Talvoran sends people there. */
export function SystemSettings({ phone }: { phone: Phone }) {
  const isShown = phone.front === "settings";
  return (
    <div className="app system-settings" data-shown={isShown} inert={!isShown}>
      <button type="button" aria-label="Leave the settings" onClick={() => phone.back()}>
        <BackIcon />
      </button>
      <h1>{TITLES[phone.settingsPage]}</h1>
      <Page phone={phone} />
    </div>
  );
}

function Page({ phone }: { phone: Phone }) {
  const { online, permissions, keyboardEnabled } = phone.settings.now;
  const change = (next: SettingsChange) => phone.settings.change(next);
  const permission = (name: "microphone" | "notifications", title: string, text: string) => (
    <SettingRow
      title={title}
      text={text}
      isOn={permissions[name] === "granted"}
      set={(isOn) => change({ permissions: { [name]: isOn ? "granted" : "blocked" } })}
    />
  );
  const notifications = permission(
    "notifications",
    "Notifications",
    "Talvoran may tell you something while you do not use it",
  );
  const enableTalvoran = async () => {
    const choice = await phone.prompts.ask({ title: WARNING, choices: ["OK", "Cancel"] });
    if (choice === "OK") change({ keyboardEnabled: true });
  };

  switch (phone.settingsPage) {
    case "keyboards":
      return (
        <>
          <SettingRow
            icon={<img src={talvoranIcon} alt="" />}
            title="Talvoran"
            text="Voice and typing"
            isOn={keyboardEnabled}
            set={(isOn) => (isOn ? void enableTalvoran() : change({ keyboardEnabled: false }))}
          />
          <SettingRow
            icon={<span className="plain-icon">Aa</span>}
            title="Plain keyboard"
            text="Comes with the phone"
            isOn
          />
        </>
      );
    case "network":
      return (
        <SettingRow
          title="Internet"
          text={online ? "Connected" : "Off"}
          isOn={online}
          set={(isOn) => change({ online: isOn })}
        />
      );
    case "notifications":
      return notifications;
    case "app":
      return (
        <>
          <div className="app-name">
            <img src={talvoranIcon} alt="" />
            Talvoran
          </div>
          {permission("microphone", "Microphone", "Allow only while using the app")}
          {notifications}
        </>
      );
  }
}

function SettingRow(props: {
  icon?: ReactNode;
  title: string;
  text: string;
  isOn: boolean;
  /** Without it the switch stays as it is. */
  set?: (isOn: boolean) => void;
}) {
  const { icon, title, text, isOn, set } = props;
  return (
    <button
      type="button"
      role="switch"
      aria-checked={isOn}
      aria-label={title}
      className="setting"
      disabled={!set}
      onMouseDown={keepFocus}
      onClick={() => set?.(!isOn)}
    >
      {icon}
      <span>
        {title}
        <small>{text}</small>
      </span>
      <i />
    </button>
  );
}
