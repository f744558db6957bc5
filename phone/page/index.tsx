import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { PhoneApi } from "./PhoneApi";
import { PhonePage } from "./PhonePage";
import { persistPageState } from "./persistPageState";
import { startPhone } from "./startPhone";

const container = document.getElementById("page") as HTMLElement;
const root = createRoot(container);
const startedPhonePromise = startPhone((message) =>
  root.render(<p className="notice">{message}</p>),
);
window.phone = new PhoneApi(startedPhonePromise);
const { phone, notes } = await startedPhonePromise;
flushSync(() => root.render(<PhonePage phone={phone} notes={notes} />));
persistPageState(phone, notes);
