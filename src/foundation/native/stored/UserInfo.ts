/** The query parameters of the sign-in link, plus the time of the sign-in. */
export interface AuthInfo {
  user_id: string;
  email?: string;
  /** The user is signed in if this token exists. */
  access_token?: string;
  /** Token that authenticates the user's requests to the server. */
  refresh_token?: string;
  login_time?: number;
  [further: string]: string | number | undefined;
}

export type Platform = "ios" | "android";

/**
 * The signed-in user's credentials and account data. The account data is a copy of the server's.
 */
export interface UserInfo {
  auth?: AuthInfo;
  user_id?: string;
  /**
   * The account's e-mail address as sent by the server. Older versions of the app stored the
   * address from the sign-in link here.
   */
  email?: string;
  /** Used only for telemetry. May be empty. */
  client_user_id?: string;
  /** When the account was created. Missing until the server has sent the account data. */
  created_at?: string;
  /** The interface language that is stored in the user's account. */
  locale?: string | null;
  onboarding?: {
    [platform in Platform]?: { completed?: boolean };
  };
  /** Only the first language in the list is used. */
  translation_settings?: { target_languages?: string[] };
  adjust_user_key?: string;
  /** The server's public RSA key, for encrypting data that only the server may read. */
  rsa_public_key?: string;
}
