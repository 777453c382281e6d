import { joinKeys } from '../../format/style-record'
import type { TextRun } from './cell-access'

/** Text of a cell: plain text, or runs with fonts of their own. It is shared, so it must not be changed. */
export type SharedText = string | readonly TextRun[]

/**
 * Texts of all cells in a workbook, with ids from 1. A text never loses its id, because cells and the undo history
 * refer to it.
 */
export class SharedStrings {
  private readonly texts: SharedText[] = []
  private readonly idsOfTexts = new Map<string, number>()
  private readonly idsOfRuns = new Map<string, number>()

  get count(): number {
    return this.texts.length
  }

  /** Whether any text has several fonts. */
  get hasRuns(): boolean {
    return this.idsOfRuns.size > 0
  }

  get(id: number): SharedText | undefined {
    return this.texts[id - 1]
  }

  /**
   * Returns the id of an equal text, or of runs with equal texts and fonts. If there is none, the text gets a new id.
   */
  intern(text: SharedText): number {
    const id = typeof text === 'string' ? this.idsOfTexts.get(text) : this.idsOfRuns.get(keyOfRuns(text))
    return id ?? this.append(text)
  }

  /**
   * Adds a text with the next id, even if an equal one exists, because cells in a file refer to texts by their
   * positions.
   */
  append(text: SharedText): number {
    const id = this.texts.push(text)
    if (typeof text === 'string') setOnce(this.idsOfTexts, text, id)
    else setOnce(this.idsOfRuns, keyOfRuns(text), id)
    return id
  }
}

function setOnce(ids: Map<string, number>, key: string, id: number): void {
  if (!ids.has(key)) ids.set(key, id)
}

function keyOfRuns(runs: readonly TextRun[]): string {
  return joinKeys(runs.flatMap(({ text, font }) => [text, font]))
}
