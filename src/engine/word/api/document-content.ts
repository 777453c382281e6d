import { type CBlockContainer, isInText } from '../blocks/block-container'
import { paragraphsOf } from '../blocks/container-selection'
import { copyElements, enterControls } from '../blocks/element-controls'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { writeContent } from '../../common/json/text/content'
import { writeJson } from '../../common/json/write-json'
import { CBlockContentControl } from '../controls/block-control'
import { Table } from '../tables/table'
import type { BlockElement } from '../text/block-element'
import { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { getText } from '../text/paragraph/paragraph-text'
import { ApiObject, indexIn, asNumber, wrapObject } from './api-object'
import { captionOf, type CaptionArguments } from './cross-references'
import { ApiRange } from './range'
import { change, scriptChanges, scriptEditing } from './script-change'
import { textOptionsOf } from './text-options'
import { putBlocks, removeBlock, withDrawnParagraphs } from './text-places'

/** Item of a text as scripts count them. All elements inside one control are one item. */
type ContentItem = BlockElement | ApiBlockContentControl

/** Returns the items for some elements. `level` is the number of outer controls that are ignored. */
function itemsOf(text: CBlockContainer, elements: readonly BlockElement[], level: number): readonly ContentItem[] {
  const items: ContentItem[] = []
  let last: CBlockContentControl | undefined
  for (const element of elements) {
    const control = element.controls[level]
    if (!control) items.push(element)
    else if (control !== last) items.push(new ApiBlockContentControl(control, text))
    last = control
  }
  return items
}

/** Text for scripts, such as that of a document, header, note, cell, shape or control. */
export abstract class ApiContent<Element extends object = CBlockContainer> extends ApiObject<Element> {
  protected abstract readonly text: CBlockContainer
  protected abstract readonly elements: readonly BlockElement[]
  /** Number of controls around the whole text. */
  protected abstract readonly level: number

  private known: { readonly changes: number; readonly items: readonly ContentItem[] } | undefined = undefined

  private get items(): readonly ContentItem[] {
    const { count: changes } = scriptChanges
    if (this.known?.changes !== changes) {
      this.known = { changes, items: itemsOf(this.text, this.elements, this.level) }
    }
    return this.known.items
  }

  GetCount(): number {
    return this.items.length
  }

  GetItem(index: unknown): ApiObject | null {
    const item = this.items[asNumber(index) ?? -1]
    return item instanceof ApiObject ? item : wrapObject(item)
  }

  /** Adds a new paragraph, table or control that isn't in any text yet. */
  AddItem(added: unknown, itemIndex?: unknown): boolean {
    const { text, elements } = this
    const blocks = blocksToAdd(added, text)
    if (blocks.length === 0 || blocks.some(block => isForeign(block, text))) return false
    if (text.presentation && !blocks.every(block => block instanceof CParagraph)) return false
    const before = asNumber(itemIndex) === undefined ? undefined : this.items[indexIn(itemIndex, Infinity)]
    const next = before instanceof ApiBlockContentControl ? before.blocks[0] : before
    const index = next?.index ?? (elements.at(-1)?.index ?? -1) + 1
    return change([text], false, () => {
      const around = elements[0]?.controls.slice(0, this.level) ?? []
      for (const element of blocks) if (around.length > 0) enterControls(element, [...around, ...element.controls])
      putBlocks(text, index, blocks)
      return true
    })
  }

  GetText(options?: unknown): string {
    const textOptions = textOptionsOf(options)
    return paragraphsOf({ content: this.elements })
      .map(paragraph => getText(paragraph, textOptions))
      .join('')
  }

  GetRange(start?: unknown, end?: unknown): ApiRange {
    return new ApiRange(this.text, start, end)
  }

  ToJSON(): string {
    return writeJson(writer => ({ type: 'docContent', content: writeContent(writer, this.elements) }))
  }
}

export class ApiDocumentContent extends ApiContent {
  protected readonly kindName: string = 'documentContent'
  protected readonly level = 0

  protected get text(): CBlockContainer {
    return this.element
  }

  protected get elements(): readonly BlockElement[] {
    return this.element.content
  }
}

/** Control around whole paragraphs and tables, for scripts. */
export class ApiBlockContentControl extends ApiContent<CBlockContentControl> {
  protected readonly kindName = 'blockContentControl'
  protected readonly text: CBlockContainer
  /** Elements of a control that isn't in any text yet. */
  private readonly looseBlocks: readonly BlockElement[]

  constructor(control: CBlockContentControl, text: CBlockContainer, looseBlocks: readonly BlockElement[] = []) {
    super(control)
    this.text = text
    this.looseBlocks = looseBlocks
  }

  get blocks(): readonly BlockElement[] {
    const standing = this.text.content.filter(({ controls }) => controls.includes(this.element))
    return standing.length > 0 ? standing : this.looseBlocks
  }

  protected get elements(): readonly BlockElement[] {
    return this.blocks
  }

  protected get level(): number {
    return (this.blocks[0]?.controls.indexOf(this.element) ?? -1) + 1
  }

  GetContent(): this {
    return this
  }

  Copy(): ApiBlockContentControl | null {
    const copies = runWithoutHistory(() => copyElements(this.blocks, {}, this.text))
    const control = copies[0]?.controls[this.level - 1]
    if (!control) return null
    for (const element of copies) element.controls = element.controls.slice(this.level - 1)
    return new ApiBlockContentControl(control, this.text, copies)
  }

  Remove(): boolean {
    const { blocks } = this
    if (!blocks.every(isInText) || blocks.length === 0) return false
    return change(blocks, false, () => {
      for (const element of blocks.toReversed()) removeBlock(element)
      return true
    })
  }

  AddCaption(...captionArguments: CaptionArguments): boolean {
    return captionOf(this.blocks, captionArguments)
  }
}

/**
 * Returns the paragraphs and tables of an object that a script adds to a text. Empty if they are already in the same
 * document, or if the text is inside of them.
 */
export function blocksToAdd(added: unknown, text: CBlockContainer): readonly BlockElement[] {
  const element = added instanceof ApiObject ? added.element : undefined
  const isBlock = element instanceof CParagraph || element instanceof Table
  const blocks = added instanceof ApiBlockContentControl ? added.blocks : isBlock ? [element] : []
  const inside = [...withDrawnParagraphs(paragraphsOf({ content: blocks }))].filter(inner => !blocks.includes(inner))
  const isUsed = blocks.some(block => isInText(block) && !isForeign(block, text))
  return isUsed || inside.some(({ parent }) => containerOf(parent) === text) ? [] : blocks
}

/**
 * Whether an element was created for another document, whose styles and lists are missing in this text. Elements on
 * slides and in new drawings belong to no document, or to the open one.
 */
export function isForeign({ parent }: BlockElement, text: CBlockContainer): boolean {
  const source = containerOf(parent)?.document
  const target = text.document ?? scriptEditing().document
  return source !== undefined && target !== undefined && source !== target
}
