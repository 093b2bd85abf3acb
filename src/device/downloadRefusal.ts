/** The other side answered a download, but not with a file. */
export class DownloadRefusal extends Error {
  readonly status: number;

  constructor(status: number) {
    super(`The download ended with status ${status}.`);
    this.status = status;
  }
}
