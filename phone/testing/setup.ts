import { afterEach } from "vitest";
import { bufferConsole, printMessagesOnFailure } from "./bufferConsole";
import { deletePhoneFolders } from "./deletePhoneFolders";

bufferConsole();
afterEach(printMessagesOnFailure);
// A random run leaves a thousand of them.
afterEach(deletePhoneFolders, 120_000);
