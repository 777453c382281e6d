/** What the desktop program says about its document. On a phone there is none. */
interface DesktopHost {
  IsLocalFile(): boolean
  LocalFileGetSourcePath(): string
}

function isDesktopHost(host: unknown): host is DesktopHost {
  return typeof host === 'object' && host !== null && 'IsLocalFile' in host && 'LocalFileGetSourcePath' in host
}

/** Where the open document lies; undefined unless it is a file of this machine. */
export function localDocumentPath(): string | undefined {
  const host: unknown = Reflect.get(globalThis, 'ZylDesktopEditor')
  return isDesktopHost(host) && host.IsLocalFile() ? host.LocalFileGetSourcePath() : undefined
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
