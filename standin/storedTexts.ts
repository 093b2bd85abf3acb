const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** What members write is stored escaped, and comes back so to whoever asks for it. */
export const asStored = <Written>(written: Written): Written =>
  JSON.parse(JSON.stringify(written), (_, value: unknown) =>
    typeof value === 'string' ? value.replace(/[&<>"']/g, (character) => ENTITIES[character] ?? character) : value,
  );
