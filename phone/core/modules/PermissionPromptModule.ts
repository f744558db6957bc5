import type { PermissionResult } from "../Permissions";
import type { Phone } from "../Phone";

/**
 * Asks for a permission. A module of its own, since calls to one module wait
 * for each other and this one waits for a person.
 */
export class PermissionPromptModule {
  constructor(private readonly phone: Phone) {}

  request(permission: string): Promise<PermissionResult> {
    return this.phone.permissions.request(permission);
  }
}
