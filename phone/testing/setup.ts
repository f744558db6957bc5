import { afterEach } from "vitest";
import { quietConsole, tellOfFailure } from "./quietConsole";
import { removePhones } from "./removePhones";

quietConsole();
afterEach(tellOfFailure);
afterEach(removePhones);
