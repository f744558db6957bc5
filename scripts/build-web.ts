import { buildWeb } from "../phone/build";

await buildWeb();
