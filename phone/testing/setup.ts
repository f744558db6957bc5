import { afterEach } from "vitest";
import { quietConsole, tellOfFailure } from "./quietConsole";
import { removePhones } from "./removePhones";

quietConsole();
afterEach(tellOfFailure);
// A random run leaves a thousand of them.
afterEach(removePhones, 120_000);
