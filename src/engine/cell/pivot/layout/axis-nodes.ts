/**
 * Tree of the member combinations on one axis. Nodes are numbers: 0 is the root, and parents have smaller numbers than
 * their children.
 */
export class AxisNodes {
  /** Positions of the fields by level, without the data fields. */
  readonly fields: readonly number[]
  readonly parents: number[] = [-1]
  readonly levels: number[] = [0]
  /** Shared item by which each node differs from its parent. */
  readonly items: number[] = [-1]
  private readonly children: Map<number, number>[] = [new Map()]

  constructor(fields: readonly number[]) {
    this.fields = fields
  }

  get size(): number {
    return this.parents.length
  }

  get depth(): number {
    return this.fields.length
  }

  /** Returns the children of a node by their shared items. */
  childrenOf(node: number): ReadonlyMap<number, number> {
    return this.children[node]!
  }

  child(node: number, item: number): number | undefined {
    return this.children[node]?.get(item)
  }

  addChild(node: number, item: number): number {
    const known = this.children[node]!.get(item)
    if (known !== undefined) return known
    const added = this.parents.length
    this.children[node]!.set(item, added)
    this.parents.push(node)
    this.levels.push(this.levels[node]! + 1)
    this.items.push(item)
    this.children.push(new Map())
    return added
  }

  /** Removes a node and all nodes below it from the tree. Their numbers aren't used again. */
  remove(node: number): void {
    this.children[this.parents[node]!]?.delete(this.items[node]!)
  }

  /** Returns for each node whether it is still connected to the root. */
  shown(): boolean[] {
    const shown = [true]
    for (let node = 1; node < this.size; node++) {
      const parent = this.parents[node]!
      shown[node] = shown[parent]! && this.child(parent, this.items[node]!) === node
    }
    return shown
  }

  /** Returns the shared items from the outermost level down to the node. */
  path(node: number): number[] {
    const path: number[] = []
    for (let at = node; at > 0; at = this.parents[at]!) path.unshift(this.items[at]!)
    return path
  }

  find(path: readonly number[]): number | undefined {
    return path.reduce<number | undefined>((node, item) => (node === undefined ? node : this.child(node, item)), 0)
  }
}
