import { can } from '../../settings/browser';

/** The browser has read the file by then. */
const RELEASE_MS = 1500;

function save(file: File): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), RELEASE_MS);
}

/** Hands a drawn picture to the device's share sheet, or saves it where there is none: true when it was saved. */
export async function givePicture(canvas: HTMLCanvasElement, name: string, title: string): Promise<boolean> {
  const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'));
  if (!picture) return false;
  const file = new File([picture], name, { type: 'image/png' });
  const load = { files: [file], title };
  if (can.share(load)) {
    try {
      await navigator.share(load);
      return false;
    } catch (error) {
      // The player has thought better of it; any other fault leaves the way of the file.
      if (error instanceof DOMException && error.name === 'AbortError') return false;
    }
  }
  save(file);
  return true;
}
