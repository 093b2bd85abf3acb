/** Puts the browser's device modules where a journey can call them one by one. */
import { showAlert } from '../src/device/alert';
import { files, loadBrowserFiles } from '../src/device/files';
import { appendFile } from '../src/device/formFile';
import { editImage } from '../src/device/imageEditing';
import { launchPhotoLibrary } from '../src/device/photoLibrary';

const lab = { showAlert, files, loadBrowserFiles, appendFile, editImage, launchPhotoLibrary };

declare global {
  var deviceLab: typeof lab;
}
globalThis.deviceLab = lab;
