/** A link from a package, or from one of its parts, to a part or to an address outside. */
export class PackageRelationship {
  /** Set when the package itself has the relationship. */
  readonly package: object | undefined
  /** Set when a part has it. */
  readonly part: { readonly uri: string } | undefined
  readonly id: string
  readonly type: string
  /** As it stands in the file. */
  readonly target: string
  readonly targetMode: string
  /** The name of a part, which begins with "/", or the external target as it is. */
  readonly fullTarget: string

  /** One of `owner` and `part` is given. Throws a text when the target lies above the root of the package. */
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

/** The part that `target` means when it stands in the relationships of the part `source`. */
function partName(source: string, target: string): string {
  let folder = folderOf(source) || '/'
  let rest = target
  while (rest.startsWith('../')) {
    folder = folderOf(folder.slice(0, -1))
    // A text, not an error: those who open packages compare it.
    if (folder === '') throw 'internal error when processing relationships'
    rest = rest.slice('../'.length)
  }
  return rest.startsWith('/') ? rest : folder + rest
}

/** Up to and with the last "/"; empty when there is none. */
function folderOf(name: string): string {
  return name.slice(0, name.lastIndexOf('/') + 1)
}
