import { discardFile } from './discardFile';
import { files } from './files';

/** Of the phone's camera, its pickers and its picture editor; an earlier version let Android keep the service's answers. */
const FOLDERS = ['Camera', 'ImageManipulator', 'ImagePicker', 'documents', 'http-cache'];

/** What lies there are copies, which stay until somebody deletes them. */
export function discardLeftFiles(): void {
  for (const folder of FOLDERS) {
    for (const uri of files.list(`${files.directories.cache}${folder}/`)) discardFile(uri);
  }
}
