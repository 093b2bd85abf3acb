import { discardFile } from './discardFile';
import { files } from './files';

const FOLDERS = ['Camera', 'ImageManipulator', 'ImagePicker', 'documents'];

/** What the phone's camera, its pickers and its picture editor hand over are copies, which stay until somebody deletes them. */
export function discardPickedCopies(): void {
  for (const folder of FOLDERS) {
    for (const uri of files.list(`${files.directories.cache}${folder}/`)) discardFile(uri);
  }
}
