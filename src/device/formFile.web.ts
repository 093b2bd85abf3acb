/*
 * Puts the file's stored bytes into the form under the given type and name; rejects when the file
 * isn't there.
 */
import { readFile } from './files';

export interface FormFile {
  uri: string;
  name: string;
  type: string;
}

export async function appendFile(form: FormData, field: string, file: FormFile): Promise<void> {
  form.append(field, new Blob([readFile(file.uri)], { type: file.type }), file.name);
}
