export interface FormFile {
  uri: string;
  name: string;
  type: string;
}

/** Adds a file of the phone to a form that a request will send. */
export async function appendFile(form: FormData, field: string, file: FormFile): Promise<void> {
  // React Native's own fetch reads the file while it sends; the type only knows the browser's parts.
  form.append(field, file as unknown as Blob);
}
