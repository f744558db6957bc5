import type { ReactNode } from "react";
import type { SettingsChange } from "../contract";
import type { Phone, SettingsPage } from "../core/Phone";
import talvoranIcon from "./icon.svg";
import { BackIcon } from "./icons";
import { keepFocus } from "./keepFocus";
import "./system-settings.css";

const PAGE_TITLES: Record<SettingsPage, string> = {
  app: "App info",
  keyboards: "On-screen keyboard",
  network: "Network",
  notifications: "Notifications",
};

const KEYBOARD_WARNING =
  "Talvoran can see everything that you type with it, including passwords and card numbers. Enable it?";

/** The simulated system settings. They contain only the pages that Talvoran opens. */
export function SystemSettings({ phone }: { phone: Phone }) {
  const isVisible = phone.foregroundApp === "settings";
  return (
    <div className="app system-settings" data-shown={isVisible} inert={!isVisible}>
      <button type="button" aria-label="Leave the settings" onClick={() => phone.goBack()}>
        <BackIcon />
      </button>
      <h1>{PAGE_TITLES[phone.settingsPage]}</h1>
      <SettingsPageContent phone={phone} />
    </div>
  );
}

function SettingsPageContent({ phone }: { phone: Phone }) {
  const { online, permissions, keyboardEnabled } = phone.settings.current;
  const changeSettings = (changes: SettingsChange) => phone.settings.update(changes);
  const renderPermissionRow = (
    name: "microphone" | "notifications",
    title: string,
    text: string,
  ) => (
    <SettingRow
      title={title}
      text={text}
      isOn={permissions[name] === "granted"}
      onChange={(isOn) => changeSettings({ permissions: { [name]: isOn ? "granted" : "blocked" } })}
    />
  );
  const notificationsRow = renderPermissionRow(
    "notifications",
    "Notifications",
    "Messages from Talvoran while you are not using it",
  );
  const enableTalvoranKeyboard = async () => {
    const choice = await phone.prompts.show({ title: KEYBOARD_WARNING, choices: ["OK", "Cancel"] });
    if (choice === "OK") changeSettings({ keyboardEnabled: true });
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
            onChange={(isOn) =>
              // Disabling the selected keyboard also deselects it, as on Android.
              isOn
                ? void enableTalvoranKeyboard()
                : changeSettings({ keyboardEnabled: false, keyboardActive: false })
            }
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
          onChange={(isOn) => changeSettings({ online: isOn })}
        />
      );
    case "notifications":
      return notificationsRow;
    case "app":
      return (
        <>
          <div className="app-name">
            <img src={talvoranIcon} alt="" />
            Talvoran
          </div>
          {renderPermissionRow("microphone", "Microphone", "Allow only while using the app")}
          {notificationsRow}
        </>
      );
  }
}

function SettingRow(props: {
  icon?: ReactNode;
  title: string;
  text: string;
  isOn: boolean;
  /** If undefined, the switch is disabled. */
  onChange?: (isOn: boolean) => void;
}) {
  const { icon, title, text, isOn, onChange } = props;
  return (
    <button
      type="button"
      role="switch"
      aria-checked={isOn}
      aria-label={title}
      className="setting"
      disabled={!onChange}
      onMouseDown={keepFocus}
      onClick={() => onChange?.(!isOn)}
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
