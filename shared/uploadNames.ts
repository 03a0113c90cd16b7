/** Whatever a name from outside says, only its last part names an upload. */
export function uploadName(name: string): string {
  return name.split(/[\\/]/).at(-1) ?? '';
}

/** Staff documents are never served by their file name, only through a channel that checks who asks. */
export function isConfidentialUpload(name: string): boolean {
  return /^hr-/i.test(uploadName(name));
}
