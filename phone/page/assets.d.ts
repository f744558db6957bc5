/** Files of the page, by their addresses. */
declare module "*.svg" {
  const address: string;
  export default address;
}
declare module "*?url" {
  const address: string;
  export default address;
}
declare module "*?worker&url" {
  const address: string;
  export default address;
}
