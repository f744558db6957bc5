/** Imported files of the page. Each import returns the URL of the file. */
declare module "*.svg" {
  const url: string;
  export default url;
}
declare module "*?url" {
  const url: string;
  export default url;
}
declare module "*?worker&url" {
  const url: string;
  export default url;
}
