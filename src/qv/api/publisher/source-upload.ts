import { $ } from 'platform/page';
import type { Client } from 'qv/api/client';
import { GoogleVeveravodWebShim } from 'qv/logging/ga-web-shim';
import { Alert } from 'qv/ui/alert';
import { type CoverTarget, HoverCover } from 'qv/ui/hover-cover';
import { FileUploader } from 'qv/utils/file-uploader';

export interface SourceFile {
  uid: string;
  name: string;
}

export interface UploadOptions {
  /** The id of the element that opens the file chooser. */
  id: string;
  /** The document's current source, whose kind a replacement must keep. */
  source?: SourceFile;
  /** Where a file may be dropped. */
  target?: CoverTarget;
}

export interface SourceUpload {
  uploader: FileUploader;
  /** Notifies bytes. */
  $promise: JQuery.Promise<SourceFile>;
}

const SOURCE_KINDS = [
  ['xls', 'xlsx'],
  ['csv', 'txt'],
  ['htm', 'html'],
];

const extensionOf = (name: string) => /\.([^.]*)$/.exec(name)?.[1];

function allowedExtensions(source: SourceFile | undefined): string[] {
  const kind = SOURCE_KINDS.find((extensions) => extensions.includes(extensionOf(source?.name ?? '') ?? ''));
  return kind ?? [...SOURCE_KINDS.flat(), ...(window.globalFeatures?.allow_upload_all_files ? ['*'] : [])];
}

function submit(client: Client, uploader: FileUploader, url: string, outcome: JQuery.Deferred<SourceFile>): void {
  GoogleVeveravodWebShim.event(
    'Data Selection (Zaderudar)',
    'Upload',
    extensionOf(uploader.files[0].name) ?? 'unknown',
  );
  client
    .getUserToken()
    .then(() => {
      uploader.headers = { Authorization: `Bearer ${client.token?.access_token}` };
      uploader.on(FileUploader.PROGRESS, (_event, { loaded }) => outcome.notify(loaded));
      return uploader.submitFormData<{ error?: unknown; source_file: SourceFile }>(url);
    })
    .then((reply) => (reply.error ? outcome.reject(reply) : outcome.resolve(reply.source_file)), outcome.reject);
}

/** Waits for the user to pick or drop one source file, and sends it to `url`. */
export function uploadSource(client: Client, url: string, { id, source, target }: UploadOptions): SourceUpload {
  const outcome = $.Deferred<SourceFile>();
  const cover = target && new HoverCover({ drag: true, target });
  const uploader = new FileUploader({
    url,
    max_file_size: '200mb',
    file_data_name: 'source_file',
    filters: [{ extensions: allowedExtensions(source).join() }],
    drop_element: cover?.coverElementId,
  });
  uploader.clickElement = document.getElementById(id);

  const release = () => {
    uploader.destroy();
    cover?.destroy();
  };
  let refusedFiles: File[] | undefined;
  uploader
    .on(FileUploader.END, release)
    .on(FileUploader.ERROR, (_event, error) => {
      outcome.reject(error);
      release();
    })
    .on(FileUploader.UPLOADED, () => {
      if (uploader.files.length === 1) return submit(client, uploader, url, outcome);
      // Each file of the drop reports here; one alert is enough.
      if (uploader.files !== refusedFiles) Alert.show('Only one source file may be uploaded per project.', ' ');
      refusedFiles = uploader.files;
    });
  return { uploader, $promise: outcome.promise() };
}
