import { bool, int32, record } from '../../../common/base/records/records'

/** Where the user, or a pivot table, has begun a new page. */
export class PageBreak extends record({
  /** The row that begins a page; a column for breaks between columns. */
  id: int32,
  /** The break holds for the columns (or rows) from `min` to `max`. */
  min: int32,
  max: int32,
  /** The user has set it. */
  manual: bool.default(false),
  /** A pivot table has set it. */
  pivot: bool.default(false),
  isColumn: bool.default(false),
}) {}

/** The breaks between the rows of a sheet, or between its columns, in their order. There is one at most in front of a line. */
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

  /** Puts other breaks in place of all. */
  set(breaks: Iterable<Readonly<PageBreak>>): void {
    this.breaks = []
    for (const pageBreak of breaks) this.add(pageBreak)
  }
}
