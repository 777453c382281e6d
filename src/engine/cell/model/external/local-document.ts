/** What the desktop program says about its document. On a phone there is none. */
interface DesktopHost {
  IsLocalFile(): boolean
  LocalFileGetSourcePath(): string
  /** False while the file lacks changes. */
  LocalFileGetSaved?(): boolean
}

function isDesktopHost(host: unknown): host is DesktopHost {
  return typeof host === 'object' && host !== null && 'IsLocalFile' in host && 'LocalFileGetSourcePath' in host
}

function hostOfLocalFile(): DesktopHost | undefined {
  const host: unknown = Reflect.get(globalThis, 'ZylDesktopEditor')
  return isDesktopHost(host) && host.IsLocalFile() ? host : undefined
}

/** Where the open document lies; undefined unless it is a file of this machine. */
export function localDocumentPath(): string | undefined {
  return hostOfLocalFile()?.LocalFileGetSourcePath()
}

/** The same for a document whose file has all that was changed. */
export function savedDocumentPath(): string | undefined {
  return hostOfLocalFile()?.LocalFileGetSaved?.() ? localDocumentPath() : undefined
}

/** The full path of a workbook that a local document names by a relative one. For other documents the path stays as it is. */
export function fullLocalPath(path: string): string {
  const documentPath = localDocumentPath()
  if (documentPath === undefined) return path
  const plain = path.replace(/^file:\/\/\/?/, '')
  const folders = documentPath.split(/[\\/]/).slice(0, -1)
  const [first] = folders
  if (!first || /^[a-z]:/i.test(plain) || plain.includes(first)) return plain
  const parts = plain.split(/[\\/]/)
  return plain.startsWith('/') ? [first, ...parts.slice(1)].join('\\') : [...folders, ...parts].join('\\')
}
