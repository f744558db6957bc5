import { afterEach } from "vitest";
import { removePhones } from "./phone";

afterEach(removePhones);
