import { bool, int32, record } from '../../../common/base/records/records'

/** Page break that was set by the user or by a pivot table. */
export class PageBreak extends record({
  /** First row after the break. For a break between columns, it is the first column. */
  id: int32,
  /** First column (or row) to which the break applies. */
  min: int32,
  /** Last column (or row) to which the break applies. */
  max: int32,
  /** Whether the user has set the break. */
  manual: bool.default(false),
  /** Whether a pivot table has set the break. */
  pivot: bool.default(false),
  isColumn: bool.default(false),
}) {}

/**
 * Sorted page breaks between the rows or between the columns of a sheet. There is at most one break before each row or
 * column.
 */
export class PageBreakList {
  private breaks: readonly Readonly<PageBreak>[] = []

  get all(): readonly Readonly<PageBreak>[] {
    return this.breaks
  }

  find(id: number): Readonly<PageBreak> | undefined {
    return this.breaks.find(pageBreak => pageBreak.id === id)
  }

  add(pageBreak: Readonly<PageBreak>): void {
    const { id = 0 } = pageBreak
    this.breaks = [...this.breaks.filter(other => other.id !== id), pageBreak].sort((a, b) => (a.id ?? 0) - (b.id ?? 0))
  }

  remove(id: number): void {
    this.breaks = this.breaks.filter(pageBreak => pageBreak.id !== id)
  }

  /** Replaces all breaks. */
  set(breaks: Iterable<Readonly<PageBreak>>): void {
    this.breaks = []
    for (const pageBreak of breaks) this.add(pageBreak)
  }
}
