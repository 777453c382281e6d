/** What the desktop program says about its document. On a phone there is none. */
interface DesktopHost {
  IsLocalFile(): boolean
  LocalFileGetSourcePath(): string
}

function isDesktopHost(host: unknown): host is DesktopHost {
  return typeof host === 'object' && host !== null && 'IsLocalFile' in host && 'LocalFileGetSourcePath' in host
}

/** On a desktop, the full path of a workbook that a local document names by a relative one. */
export function normalizeLocalLinkPath(path: string): string {
  const host: unknown = Reflect.get(globalThis, 'ZylDesktopEditor')
  if (!isDesktopHost(host) || !host.IsLocalFile()) return path
  const plain = path.replace(/^file:\/\/\/?/, '')
  const folders = host.LocalFileGetSourcePath().split(/[\\/]/).slice(0, -1)
  const [first] = folders
  if (!first || /^[a-z]:/i.test(plain) || plain.includes(first)) return plain
  const parts = plain.split(/[\\/]/)
  return plain.startsWith('/') ? [first, ...parts.slice(1)].join('\\') : [...folders, ...parts].join('\\')
}
