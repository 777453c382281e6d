/** Functions of the desktop application that describe the open document. They are missing on phones. */
interface DesktopHost {
  IsLocalFile(): boolean
  LocalFileGetSourcePath(): string
  /** Whether the file contains all changes. */
  LocalFileGetSaved?(): boolean
}

function isDesktopHost(host: unknown): host is DesktopHost {
  return typeof host === 'object' && host !== null && 'IsLocalFile' in host && 'LocalFileGetSourcePath' in host
}

function hostOfLocalFile(): DesktopHost | undefined {
  const host: unknown = Reflect.get(globalThis, 'ZylDesktopEditor')
  return isDesktopHost(host) && host.IsLocalFile() ? host : undefined
}

/** Returns the path of the open document, or undefined if it isn't a local file. */
export function localDocumentPath(): string | undefined {
  return hostOfLocalFile()?.LocalFileGetSourcePath()
}

/** Returns the path of the open document, or undefined if it isn't a local file or has unsaved changes. */
export function savedDocumentPath(): string | undefined {
  return hostOfLocalFile()?.LocalFileGetSaved?.() ? localDocumentPath() : undefined
}

/**
 * Returns the full path of a workbook to which a local document refers by a relative path. If the open document isn't a
 * local file, `path` is returned unchanged.
 */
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
