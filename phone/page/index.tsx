import { createRoot } from "react-dom/client";
import "@fontsource-variable/roboto/wght.css";
import { PhoneApi } from "./api";
import { PhonePage } from "./PhonePage";
import { startPhone } from "./startPhone";

const page = document.getElementById("page") as HTMLElement;
const root = createRoot(page);
const opened = startPhone((message) => root.render(<p className="notice">{message}</p>));
window.phone = new PhoneApi(opened);
opened.then(({ phone, notes, frames }) =>
  root.render(<PhonePage phone={phone} notes={notes} frames={frames} />),
);
