/** The sign-in link's query as it came, and when that was. */
export interface AuthInfo {
  user_id: string;
  email?: string;
  /** Its presence means that the user is signed in. */
  access_token?: string;
  /** The credential of every request. */
  refresh_token?: string;
  login_time?: number;
  [further: string]: string | number | undefined;
}

export type Platform = "ios" | "android";

/** Who is signed in: the credentials, and the account as the server last told it. */
export interface UserInfo {
  auth?: AuthInfo;
  user_id?: string;
  /** From the server. Older versions also stored the address of the sign-in link here. */
  email?: string;
  /** For telemetry; may be empty. */
  client_user_id?: string;
  /** Missing until the server has sent the record. */
  created_at?: string;
  /** The account's interface language. */
  locale?: string | null;
  onboarding?: {
    [platform in Platform]?: { completed?: boolean };
  };
  /** Only the first target counts. */
  translation_settings?: { target_languages?: string[] };
  adjust_user_key?: string;
  /** The server's key for what only it may read. */
  rsa_public_key?: string;
}
