/** Both bounds belong to it. */
export interface Interval {
  readonly low: number
  readonly high: number
}

/** Records in the order of their `low`, then their `high`, then their insertion. All results come in that order. */
export class BalancedIntervalTree<Entry extends Interval> {
  private root: Side<Entry>
  private size = 0
  private readonly isSame: (a: Entry, b: Entry) => boolean

  /** `isSame` tells two records of equal bounds apart when one is removed. */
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

  /** Takes out one record that is the same; false when there is none. */
  remove(record: Entry): boolean {
    const { size } = this
    this.root = this.withoutRecord(this.root, record)
    return this.size < size
  }

  /** Puts others in place of the records that begin at `low` or later. They must come in the same order, behind those that stay. */
  replaceFrom(low: number, replace: (record: Entry) => Entry): void {
    replaceRecords(this.root, low, replace)
  }

  /** Puts the records that share a point with the given interval at the end of `found`. */
  search(low: number, high: number, found: Entry[] = []): Entry[] {
    collectOverlaps(this.root, low, high, found)
    return found
  }

  /** The first record with exactly these bounds. */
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

  /** The first record that shares a point with the given interval. */
  anyOverlap(low: number, high: number): Entry | undefined {
    let node = this.root
    while (node) {
      const { record, left } = node
      // When nothing on the left overlaps although it reaches this far, everything later begins behind `high`.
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
    // Records with equal bounds may stand on both sides.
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

/** The heights of the two sides differ by one at most. */
class Node<Entry extends Interval> {
  record: Entry
  left: Side<Entry>
  right: Side<Entry>
  height = 1
  /** The largest `high` here and below. */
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

/** All of `left`, then all of `right`. */
function concatenated<Entry extends Interval>(left: Side<Entry>, right: Side<Entry>): Side<Entry> {
  if (!left || !right) return left ?? right
  let first = right
  while (first.left) first = first.left
  return balanced(left, first, withoutFirst(right))
}

function withoutFirst<Entry extends Interval>(node: Node<Entry>): Side<Entry> {
  return node.left ? balanced(withoutFirst(node.left), node, node.right) : node.right
}

/** One tree of `left`, `node` and `right`, where the heights of the two differ by two at most. */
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
