import { discardFile } from './discardFile';
import { files } from './files';

/** Folders of the phone's camera, pickers and picture editor, and one in which earlier versions kept answers. */
const FOLDERS = ['Camera', 'ImageManipulator', 'ImagePicker', 'documents', 'http-cache'];

/** What lies there are copies, which stay until somebody deletes them. */
export function discardLeftFiles(): void {
  for (const folder of FOLDERS) {
    for (const uri of files.list(`${files.directories.cache}${folder}/`)) discardFile(uri);
  }
}
