/** A file that is packaged with the app, as its views take it. */
declare module "*.webm" {
  const source: string | number;
  export default source;
}
