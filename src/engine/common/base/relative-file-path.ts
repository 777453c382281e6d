/**
 * How a file is named beside another one, both with "/" between their folders: "b/target" for one below the other's folder, and
 * otherwise the path from the root. On another drive it is a file address. Null when one of them is missing.
 */
export function relativeFilePath(target: string | undefined, base: string | undefined): string | null {
  if (!target || !base) return null
  const targetParts = target.split('/')
  const baseParts = base.split('/')
  if (targetParts[0] !== baseParts[0]) return `file:///${target.replaceAll('/', '\\')}`
  const folders = baseParts.slice(0, -1)
  const isBelow = targetParts.length >= baseParts.length && folders.every((folder, i) => folder === targetParts[i])
  return isBelow ? targetParts.slice(folders.length).join('/') : `/${targetParts.slice(1).join('/')}`
}
