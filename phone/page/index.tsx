import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { PhoneApi } from "./PhoneApi";
import { PhonePage } from "./PhonePage";
import { keepPlace } from "./place";
import { startPhone } from "./startPhone";

const page = document.getElementById("page") as HTMLElement;
const root = createRoot(page);
const opened = startPhone((message) => root.render(<p className="notice">{message}</p>));
window.phone = new PhoneApi(opened);
const { phone, notes } = await opened;
flushSync(() => root.render(<PhonePage phone={phone} notes={notes} />));
keepPlace(phone, notes);
