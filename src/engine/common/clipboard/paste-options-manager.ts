/** After a paste the user can choose what of the copied content he wants. This keeps what was pasted, and what is offered. */

/** The options for text. */
export const SpecialPasteOption = {
  SourceFormatting: 'sourceFormatting',
  KeepTextOnly: 'keepTextOnly',
  MergeFormatting: 'mergeFormatting',
  /** A table in a cell of another one: it stands inside of the cell, or its cells take the place of those around. */
  TableOptionDefault: 'tableOptionDefault',
  TableOptionAlternative: 'tableOptionAlternative',
} as const
export type SpecialPasteOption = (typeof SpecialPasteOption)[keyof typeof SpecialPasteOption]

/** In layout pixels of the editor's place; undefined while the content is out of sight. */
export interface ButtonPlace {
  readonly x: number
  readonly y: number
}

/** What was pasted last, and how to do it in another way. */
interface LastPasteRecord<Option extends string = string> {
  readonly options: readonly Option[]
  readonly chosen: Option
  /** The user has not gone on elsewhere. */
  isCurrent(): boolean
  /** Where the button stands now. */
  place(): ButtonPlace | undefined
  /** Takes the paste back and pastes again, as one step of undo. */
  pasteAgain(option: Option): void
}

interface PasteOptionsListener {
  show(options: readonly string[], chosen: string, place: ButtonPlace | undefined): void
  hide(): void
}

/** One for each command object. */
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

  /** Steps of the history that are made meanwhile belong to the paste, and don't end the offer. */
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

  /** To be called whenever something is painted: the content may have moved, or the cursor. */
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

  /** The document changes in another way, or the user goes on elsewhere. */
  end(): void {
    if (this.depth > 0 || !this.last) return
    this.last = undefined
    this.listener.hide()
  }
}
