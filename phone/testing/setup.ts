import { afterEach } from "vitest";
import { removePhones } from "./removePhones";

afterEach(removePhones);
