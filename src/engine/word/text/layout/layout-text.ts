import type { ParagraphItem } from '../item-contract'
import { isTextRun } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { isItemParent } from '../paragraph/paragraph-content'
import type { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import type { CParagraphEndInfo, OpenMarks } from './layout-records'
import { isSelfLaid, type SelfLaidItem } from './self-laid-item'

/** A place in the text of a paragraph. */
export interface RunPlace {
  /** Index of the run in `LayoutText.runs`. */
  readonly run: number
  /** Index of an element of the run, or the number of its elements for the place after the last one. */
  readonly position: number
}

/** A part of the text, from one place up to another. */
export interface TextStretch {
  readonly start: RunPlace
  readonly end: RunPlace
}

/** All runs of a paragraph in reading order, including those in containers. */
export class LayoutText {
  readonly runs: CTextRun[] = []
  /** For each run, the index of the paragraph's item that holds it. */
  readonly items: number[] = []
  /** Whether the text has marks that begin or end something, such as a comment. */
  hasMarks = false
  /** Items that lay themselves out, such as equations. Each is represented in the text by a run of its own. */
  selfLaidItems: SelfLaidItem[] | undefined = undefined

  constructor({ content }: Pick<CParagraph, 'content'>) {
    content.forEach((item, index) => this.collect(item, index))
  }

  private collect(item: ParagraphItem, index: number): void {
    this.hasMarks ||= item.updateOpenMarks !== undefined
    if (isTextRun(item)) {
      this.runs.push(item)
      this.items.push(index)
    } else if (isSelfLaid(item)) {
      this.runs.push(item.lineRun)
      this.items.push(index)
      this.selfLaidItems ??= []
      this.selfLaidItems.push(item)
    } else if (isItemParent(item)) {
      for (const inner of item.content) this.collect(inner, index)
    }
  }

  get end(): RunPlace {
    const last = this.runs.length - 1
    return { run: Math.max(last, 0), position: this.runs[last]?.elements.length ?? 0 }
  }
}

/** A place that moves through a text, element by element. */
export class TextWalker {
  private readonly runs: readonly CTextRun[]
  run: number
  position: number

  constructor({ runs }: LayoutText, { run, position }: RunPlace) {
    this.runs = runs
    this.run = run
    this.position = position
  }

  get place(): RunPlace {
    return { run: this.run, position: this.position }
  }

  /** Moves the place over the next element and returns that element, or undefined at the end. */
  next(): CRunElement | undefined {
    for (let { run, position } = this; run < this.runs.length; run++, position = 0) {
      const element = this.runs[run]!.elements[position]
      if (!element) continue
      this.run = run
      this.position = position + 1
      return element
    }
    return undefined
  }

  /** Replaces the element that `next` has just returned with a copy that contains results of the layout. */
  putLaidOut(element: CRunElement): void {
    this.runs[this.run]!.putLaidOut(this.position - 1, element)
  }

  /** Moves the place back over the previous element and returns that element, or undefined at the start. */
  back(): CRunElement | undefined {
    let { run, position } = this
    while (position === 0 && run > 0) position = this.runs[--run]!.elements.length
    const element = this.runs[run]?.elements[position - 1]
    if (!element) return undefined
    this.run = run
    this.position = position - 1
    return element
  }
}

export function isBefore(a: RunPlace, b: RunPlace): boolean {
  return a.run < b.run || (a.run === b.run && a.position < b.position)
}

/** Yields the runs in reading order. At each run, `open` holds what is open there, such as comments. */
export function* runsWithMarks(content: readonly ParagraphItem[], open: OpenMarks): Generator<CTextRun> {
  for (const item of content) {
    if (isTextRun(item)) {
      yield item
      continue
    }
    item.updateOpenMarks?.(open, 'start')
    if (isSelfLaid(item)) yield item.lineRun
    else if (isItemParent(item)) yield* runsWithMarks(item.content, open)
    item.updateOpenMarks?.(open, 'end')
  }
}

export function openMarksOf({ comments, ranges }: CParagraphEndInfo): OpenMarks {
  return { comments: new Set(comments), fields: new Set(), ranges: new Set(ranges) }
}
