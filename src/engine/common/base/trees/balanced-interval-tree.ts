/** A range of numbers that includes both of its bounds. */
export interface Interval {
  readonly low: number
  readonly high: number
}

/** A balanced search tree of intervals. The order of all results is by `low`, then by `high`, then by insertion. */
export class BalancedIntervalTree<Entry extends Interval> {
  private root: Side<Entry>
  private size = 0
  private readonly isSame: (a: Entry, b: Entry) => boolean

  /** `isSame` tells which of several records with equal bounds to remove. */
  constructor(isSame: (a: Entry, b: Entry) => boolean) {
    this.isSame = isSame
  }

  get count(): number {
    return this.size
  }

  insert(record: Entry): void {
    this.root = withRecord(this.root, record)
    this.size++
  }

  /** Removes one equal record. Returns false if there is none. */
  remove(record: Entry): boolean {
    const { size } = this
    this.root = this.withoutRecord(this.root, record)
    return this.size < size
  }

  /**
   * Replaces all records that begin at `low` or later. The new ones must have the same order, and must come after the
   * remaining ones.
   */
  replaceFrom(low: number, replace: (record: Entry) => Entry): void {
    replaceRecords(this.root, low, replace)
  }

  /** Appends all records that overlap the given interval to `found` and returns it. */
  search(low: number, high: number, found: Entry[] = []): Entry[] {
    collectOverlaps(this.root, low, high, found)
    return found
  }

  /** Returns the first record with exactly these bounds, or undefined if there is none. */
  exact(low: number, high: number): Entry | undefined {
    let found: Entry | undefined
    let node = this.root
    while (node) {
      const order = compareBounds({ low, high }, node.record)
      if (order === 0) found = node.record
      node = order > 0 ? node.right : node.left
    }
    return found
  }

  /** Returns the first record that overlaps the given interval, or undefined if there is none. */
  anyOverlap(low: number, high: number): Entry | undefined {
    let node = this.root
    while (node) {
      const { record, left } = node
      // If the left side reaches `low` but contains no overlap, all later records begin after `high`.
      if (left && left.maxHigh >= low) node = left
      else if (record.low > high) return undefined
      else if (record.high >= low) return record
      else node = node.right
    }
    return undefined
  }

  private withoutRecord(node: Side<Entry>, record: Entry): Side<Entry> {
    if (!node) return undefined
    const { size } = this
    const order = compareBounds(record, node.record)
    let { left, right } = node
    // Records with equal bounds can be on both sides.
    if (order <= 0) left = this.withoutRecord(left, record)
    if (order === 0 && this.size === size && this.isSame(node.record, record)) {
      this.size--
      return concatenated(left, right)
    }
    if (order >= 0 && this.size === size) right = this.withoutRecord(right, record)
    return this.size === size ? node : balanced(left, node, right)
  }
}

type Side<Entry extends Interval> = Node<Entry> | undefined

/** A node of the tree. The heights of its two sides differ by at most one. */
class Node<Entry extends Interval> {
  record: Entry
  left: Side<Entry>
  right: Side<Entry>
  height = 1
  /** Largest `high` of this node and all nodes below it. */
  maxHigh: number

  constructor(record: Entry) {
    this.record = record
    this.maxHigh = record.high
  }
}

function compareBounds(a: Interval, b: Interval): number {
  if (a.low !== b.low) return a.low < b.low ? -1 : 1
  if (a.high !== b.high) return a.high < b.high ? -1 : 1
  return 0
}

function replaceRecords<Entry extends Interval>(
  node: Side<Entry>,
  low: number,
  replace: (record: Entry) => Entry,
): void {
  if (!node) return
  if (node.record.low >= low) {
    replaceRecords(node.left, low, replace)
    node.record = replace(node.record)
  }
  replaceRecords(node.right, low, replace)
  linked(node.left, node, node.right)
}

function collectOverlaps<Entry extends Interval>(node: Side<Entry>, low: number, high: number, found: Entry[]): void {
  if (!node || node.maxHigh < low) return
  collectOverlaps(node.left, low, high, found)
  if (node.record.low > high) return
  if (node.record.high >= low) found.push(node.record)
  collectOverlaps(node.right, low, high, found)
}

function withRecord<Entry extends Interval>(node: Side<Entry>, record: Entry): Node<Entry> {
  if (!node) return new Node(record)
  return compareBounds(record, node.record) < 0
    ? balanced(withRecord(node.left, record), node, node.right)
    : balanced(node.left, node, withRecord(node.right, record))
}

/** Returns a tree with all nodes of `left`, followed by all nodes of `right`. */
function concatenated<Entry extends Interval>(left: Side<Entry>, right: Side<Entry>): Side<Entry> {
  if (!left || !right) return left ?? right
  let first = right
  while (first.left) first = first.left
  return balanced(left, first, withoutFirst(right))
}

function withoutFirst<Entry extends Interval>(node: Node<Entry>): Side<Entry> {
  return node.left ? balanced(withoutFirst(node.left), node, node.right) : node.right
}

/** Joins `left`, `node` and `right` into a balanced tree. The heights of the two sides may differ by at most two. */
function balanced<Entry extends Interval>(left: Side<Entry>, node: Node<Entry>, right: Side<Entry>): Node<Entry> {
  if (left && left.height > heightOf(right) + 1) {
    const inner = left.right
    return inner && inner.height > heightOf(left.left)
      ? linked(linked(left.left, left, inner.left), inner, linked(inner.right, node, right))
      : linked(left.left, left, linked(inner, node, right))
  }
  if (right && right.height > heightOf(left) + 1) {
    const inner = right.left
    return inner && inner.height > heightOf(right.right)
      ? linked(linked(left, node, inner.left), inner, linked(inner.right, right, right.right))
      : linked(linked(left, node, inner), right, right.right)
  }
  return linked(left, node, right)
}

function linked<Entry extends Interval>(left: Side<Entry>, node: Node<Entry>, right: Side<Entry>): Node<Entry> {
  node.left = left
  node.right = right
  node.height = Math.max(heightOf(left), heightOf(right)) + 1
  node.maxHigh = Math.max(node.record.high, left?.maxHigh ?? -Infinity, right?.maxHigh ?? -Infinity)
  return node
}

function heightOf<Entry extends Interval>(node: Side<Entry>): number {
  return node ? node.height : 0
}
