/** Files that are packaged with the app, as its views take them. */
declare module "*.webm" {
  const source: string | number;
  export default source;
}
declare module "*.png" {
  const source: number;
  export default source;
}
declare module "*.webp" {
  const source: number;
  export default source;
}
/** Takes effect by being imported. */
declare module "*.css";
