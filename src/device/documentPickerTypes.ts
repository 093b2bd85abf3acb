export interface PickedDocument {
  /** A copy in the cache folder, which belongs to who asked for it. */
  uri: string;
  name: string | null;
  mimeType: string | null;
  /** In bytes. */
  size: number | null;
}
