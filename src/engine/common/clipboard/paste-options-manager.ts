/** Keeps the last paste and the other ways to paste the same content, which the user can choose afterwards. */

/** Names of the ways to paste text. */
export const SpecialPasteOption = {
  SourceFormatting: 'sourceFormatting',
  KeepTextOnly: 'keepTextOnly',
  MergeFormatting: 'mergeFormatting',
  /** Puts a table that is pasted into a table inside the current cell. */
  TableOptionDefault: 'tableOptionDefault',
  /** Replaces the cells around the cursor with those of the pasted table. */
  TableOptionAlternative: 'tableOptionAlternative',
} as const
export type SpecialPasteOption = (typeof SpecialPasteOption)[keyof typeof SpecialPasteOption]

/** Position of the button for other ways to paste, in layout pixels of the editor's area. */
export interface ButtonPlace {
  readonly x: number
  readonly y: number
}

/** Last paste, with the other ways to do it. */
interface LastPasteRecord<Option extends string = string> {
  readonly options: readonly Option[]
  readonly chosen: Option
  /** Whether the user hasn't continued elsewhere. */
  isCurrent(): boolean
  /** Returns the current position of the button, or undefined while the content is not visible. */
  place(): ButtonPlace | undefined
  /** Undoes the paste and pastes again in another way, as one undo step. */
  pasteAgain(option: Option): void
}

interface PasteOptionsListener {
  show(options: readonly string[], chosen: string, place: ButtonPlace | undefined): void
  hide(): void
}

/** Offers other ways to paste after each paste. Every editor has its own manager. */
export class PasteOptionsManager {
  private last: LastPasteRecord | undefined
  private shownAt: ButtonPlace | undefined = undefined
  private depth = 0
  private readonly listener: PasteOptionsListener

  constructor(listener: PasteOptionsListener) {
    this.listener = listener
  }

  get isPasting(): boolean {
    return this.depth > 0
  }

  /**
   * Runs a paste. Changes of the document during this time belong to the paste, so the user is still offered other ways
   * to paste.
   */
  whilePasting<Result>(paste: () => Result): Result {
    this.depth++
    try {
      return paste()
    } finally {
      this.depth--
    }
  }

  offer(record: LastPasteRecord): void {
    this.last = record
    this.show(record, record.place())
  }

  /** Must be called whenever something is painted, because the content or the cursor may have moved. */
  update(): void {
    const { last, shownAt } = this
    if (!last) return
    if (!last.isCurrent()) return this.end()
    const place = last.place()
    if (place?.x !== shownAt?.x || place?.y !== shownAt?.y) this.show(last, place)
  }

  private show({ options, chosen }: LastPasteRecord, place: ButtonPlace | undefined): void {
    this.shownAt = place
    this.listener.show(options, chosen, place)
  }

  choose(option: string): void {
    const { last } = this
    if (last?.options.includes(option) && option !== last.chosen) this.whilePasting(() => last.pasteAgain(option))
  }

  /**
   * Stops offering other ways to paste. Called when the document changes in another way, or when the user continues
   * elsewhere.
   */
  end(): void {
    if (this.depth > 0 || !this.last) return
    this.last = undefined
    this.listener.hide()
  }
}
