/**
 * Returns the path by which the file `base` refers to the file `target`. Both use "/". The result is relative, such as
 * "b/target", if the target is in or below the folder of `base`. Otherwise it is the path from the root, or a file
 * address if the drive is different. Returns null if a path is missing.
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
