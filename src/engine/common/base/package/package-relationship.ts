/** A link from a package, or from one of its parts, to a part or to an external address. */
export class PackageRelationship {
  /** The package, if the relationship belongs to the package itself. */
  readonly package: object | undefined
  /** The part, if the relationship belongs to a part. */
  readonly part: { readonly uri: string } | undefined
  readonly id: string
  readonly type: string
  /** The target as it is written in the file. */
  readonly target: string
  readonly targetMode: string
  /** The full name of the target part, which begins with "/", or the external target unchanged. */
  readonly fullTarget: string

  /** Either `owner` or `part` must be given. Throws a string if the target is above the root of the package. */
  constructor(
    owner: object | undefined,
    part: { readonly uri: string } | undefined,
    id: string,
    type: string,
    target: string,
    targetMode = 'Internal',
  ) {
    this.package = owner
    this.part = part
    this.id = id
    this.type = type
    this.target = target
    this.targetMode = targetMode
    this.fullTarget = targetMode === 'External' ? target : partName(part?.uri ?? '/', target)
  }
}

/** Returns the full name of the part that `target` means in the relationships of the part `source`. */
function partName(source: string, target: string): string {
  let folder = folderOf(source) || '/'
  let rest = target
  while (rest.startsWith('../')) {
    folder = folderOf(folder.slice(0, -1))
    // This is a string instead of an Error, because code that opens packages compares it.
    if (folder === '') throw 'internal error when processing relationships'
    rest = rest.slice('../'.length)
  }
  return rest.startsWith('/') ? rest : folder + rest
}

/** Returns the name up to and including the last "/", or "" if there is none. */
function folderOf(name: string): string {
  return name.slice(0, name.lastIndexOf('/') + 1)
}
