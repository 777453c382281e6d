/*
 * Gives scripts methods to read and edit paragraphs, along with the behaviour that paragraphs
 * share with tables. An object wraps the live element, so edits reach the text directly. The
 * editing methods check their arguments first and then do their work inside `change`, which is
 * given the elements concerned and the result for a refused change. Methods that link or comment
 * on a whole paragraph do so by selecting it for a moment. Cross-references are left to helper
 * functions.
 */
import { platform } from '../../common/base/platform'
import { writeJson } from '../../common/json/write-json'
import { writeBlock } from '../../common/json/text/content'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { isInText } from '../blocks/block-container'
import { copyElements } from '../blocks/element-controls'
import type { BlockElement } from '../text/block-element'
import { CParagraph } from '../text/paragraph/paragraph'
import { surroundingsOf } from '../text/paragraph/compiled-props'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import { applyRunProps } from '../text/paragraph/paragraph-run-props'
import { enterList, setAllPr, setLvl } from '../text/paragraph/paragraph-setters'
import { removeFromList, setParagraphStyle } from '../text/paragraph/paragraph-style'
import { getText } from '../text/paragraph/paragraph-text'
import { selectAll, removeSelection } from '../text/cursor/paragraph-selection'
import type { ParagraphItem } from '../text/item-contract'
import { isTextRun } from '../text/cursor/content-pos'
import { addCommentMarks } from '../text/marks/comment-range'
import { DocComment, DocCommentData } from '../text/marks/doc-comment'
import { isLevel } from '../text/props/levels'
import { listRef } from '../text/props/list-ref'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { drawnParagraphs } from '../text/run/drawn-texts'
import { addText } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { addDefaultStyle, isDefaultStyleName } from '../text/styles/default-styles'
import { ApiObject, indexIn, asNumber, registerApiClass, textOr, wrapObject } from './api-object'
import { ApiComment } from './comment'
import {
  captionOf,
  referToBookmark,
  referToCaption,
  referToHeading,
  referToNote,
  referToNumbered,
  type CaptionArguments,
} from './cross-references'
import { addressOf, linkSelection, type ApiHyperlink } from './hyperlink'
import { ApiNumberingLevel } from './numbering-level'
import { ApiParaPr } from './paragraph-props'
import { ApiRange } from './range'
import { ApiRun } from './run'
import { change, keepSelection, scriptEditing } from './script-change'
import { textOptionsOf } from './text-options'
import {
  addRunAtEnd,
  documentOf,
  isItemInText,
  putBlocks,
  putItem,
  removeBlock,
  withDrawnParagraphs,
} from './text-places'
import { ApiTextPr, highlightRequest } from './text-props'

/** Paragraph or table, for scripts. */
export abstract class ApiBlock<Element extends BlockElement = BlockElement> extends ApiObject<Element> {
  /** Returns a copy that isn't in any text yet. */
  Copy(): ApiObject | null {
    // The copy is made without history, as it isn't part of any text until a script inserts it.
    return wrapObject(runWithoutHistory(() => copyElements([this.element], {}, this.element.parent))[0])
  }

  Remove(): boolean {
    const { element } = this
    // An element that isn't in a text, such as a new copy, can't be removed.
    if (!isInText(element)) return false
    return change([element], false, () => {
      removeBlock(element)
      return true
    })
  }

  ToJSON(): string {
    return writeJson(writer => writeBlock(writer, this.element))
  }

  AddCaption(...captionArguments: CaptionArguments): boolean {
    return captionOf([this.element], captionArguments)
  }
}

export class ApiParagraph extends ApiBlock<CParagraph> {
  protected readonly kindName = 'paragraph'

  /** Items that scripts can access, such as runs and links. The paragraph mark and other marks are left out. */
  private get items(): readonly ParagraphItem[] {
    // Leaves out a run that holds the end mark and has a last position of 0, but keeps other empty
    // runs. Items of other types count only if there is a class to wrap them. The list is made
    // anew on each access, so indexes can shift after an edit.
    return this.element.content.filter(item =>
      isTextRun(item) ? item.lastPosition > 0 || !item.holdsEndMark() : wrapObject(item) !== null,
    )
  }

  GetCount(): number {
    return this.items.length
  }

  GetItem(index: unknown): ApiObject | null {
    // A value that isn't a number becomes -1, an index that no item has.
    return wrapObject(this.items[asNumber(index) ?? -1])
  }

  /** Adds an item that isn't in any text yet, such as a run, a link or a drawing. */
  AddItem(added: unknown, itemIndex?: unknown): boolean {
    const paragraph = this.element
    // Read once, so that the count and the lookup below use the same list.
    const { items } = this
    const item = itemFor(added, paragraph)
    if (!item) return false
    const before = items[indexIn(itemIndex, items.length)]
    // `itemIndex` counts only accessible items, so it is translated into a place in the content.
    // If a mark stands before runs A and B, index 1 means B, which is at 2 in the content. Without
    // an item at that index, the new one goes before the last entry of the content.
    const index = before ? paragraph.content.indexOf(before) : paragraph.content.length - 1
    return change([paragraph], false, () => {
      putItem(paragraph, index, item)
      return true
    })
  }

  /** Adds text at the end and returns its run, so that it can be formatted. */
  AddText(text: unknown): ApiRun | null {
    const paragraph = this.element
    if (typeof text !== 'string') return null
    return change([paragraph], null, () => {
      const run = new CTextRun(paragraph)
      // The text takes the formatting of the paragraph mark, not that of the run before it.
      run.pr = paragraph.markPr
      addText(run, text)
      addRunAtEnd(paragraph, run)
      return new ApiRun(run)
    })
  }

  GetText(options?: unknown): string {
    return getText(this.element, textOptionsOf(options))
  }

  /** Returns the formatting of the paragraph mark. Changes apply to the mark and to all of the text. */
  GetTextPr(): ApiTextPr {
    const paragraph = this.element
    // The callback runs again for each change that a script makes through the returned object, and
    // each is a `change` of its own.
    return new ApiTextPr(paragraph.markPr, request =>
      change([paragraph], false, () => {
        // Makes the request count for the whole paragraph instead of the selection. It has to be
        // reset afterwards, or later formatting would also apply to everything.
        paragraph.applyToAll = true
        applyRunProps(paragraph, request)
        paragraph.applyToAll = false
        return true
      }),
    )
  }

  GetParaPr(): ApiParaPr {
    const paragraph = this.element
    // These are the properties set on the paragraph itself, not the compiled ones, so a value that
    // comes only from its style reads as null.
    return new ApiParaPr(paragraph.pr, props =>
      change([paragraph], false, () => {
        setAllPr(paragraph, props)
        return true
      }),
    )
  }

  /**
   * Sets the style by its name. Default styles are added to the document if necessary. Returns false if there is no
   * such style.
   */
  SetStyle(name: unknown): boolean {
    const paragraph = this.element
    const { styles } = surroundingsOf(paragraph)
    if (typeof name !== 'string') return false
    // A style that the document already has is preferred to a default style of the same name.
    const id = styles.findIdByName(name)
    if (id === undefined && !isDefaultStyleName(name)) return false
    return change([paragraph], false, () => {
      // The default style is added inside `change`, so a refused change doesn't leave an unused
      // style in the document.
      setParagraphStyle(paragraph, id ?? addDefaultStyle(styles, name).id)
      return true
    })
  }

  /**
   * Puts the paragraph into a list. `level` is a level from `CreateList` or `GetLevel`, or null to remove the paragraph
   * from its list. In shapes, `level` is a number from 0 to 8.
   */
  SetListLevel(level: unknown): boolean {
    const paragraph = this.element
    const number = asNumber(level)
    // In the document, only null and a level object pass. In a shape it must be a valid level
    // number, and anything that isn't a number becomes -1 and fails.
    if (paragraph.isInDocument ? level !== null && !(level instanceof ApiNumberingLevel) : !isLevel(number ?? -1)) {
      return false
    }
    return change([paragraph], false, () => {
      if (!paragraph.isInDocument) setLvl(paragraph, number)
      else if (level instanceof ApiNumberingLevel) {
        const { list, index } = level.element
        // The paragraph stores only the list's id and the level's index, so later changes to that
        // level apply to it as well.
        enterList(paragraph, listRef(list.id, index))
      } else removeFromList(paragraph)
      return true
    })
  }

  GetRange(start?: unknown, end?: unknown): ApiRange {
    return new ApiRange(this.element, start, end)
  }

  SetHighlight(name: unknown): this {
    const paragraph = this.element
    const request = highlightRequest(name)
    // An unknown name changes nothing. The result is this object in every case, so a script can't
    // tell from it whether the highlight was set.
    if (!request) return this
    return change([paragraph], this, () => {
      paragraph.applyToAll = true
      applyRunProps(paragraph, request)
      paragraph.applyToAll = false
      return this
    })
  }

  AddHyperlink(link: unknown, tip?: unknown): ApiHyperlink | null {
    const paragraph = this.element
    // An empty paragraph has no text to link. The address is tested here, before the selection is
    // touched.
    if (paragraph.isEmpty() || !addressOf(link)) return null
    // `linkSelection` works on selected text, so the whole paragraph is selected first.
    // `keepSelection` is around it because that replaces the current selection.
    return change([paragraph], null, () =>
      keepSelection(() => {
        selectAll(paragraph)
        return linkSelection(paragraph, link, tip)
      }),
    )
  }

  /** Adds a comment on the whole paragraph. */
  AddComment(text: unknown, author?: unknown, userId?: unknown): ApiComment | null {
    const paragraph = this.element
    const document = documentOf(paragraph)
    if (typeof text !== 'string' || text === '' || !document) return null
    // Files can't store comments in headers and footers.
    if (containerOf(paragraph.parent)?.getHeaderFooterKind()) return null
    // Both times come from this one reading. `Time` is moved by the local offset: at two hours
    // ahead of UTC, the offset is -120 minutes, so 7,200,000 ms are added. `UtcTime` stays as it
    // is.
    const now = platform.now()
    const data = new DocCommentData({
      Text: text,
      UserName: textOr(author, ''),
      UserId: textOr(userId, ''),
      Time: String(now - new Date(now).getTimezoneOffset() * 60_000),
      UtcTime: String(now),
      QuoteText: this.GetText(),
    })
    return change([paragraph], null, () =>
      runWithoutTrackedRevisions(() => {
        // The comment is added to the document first, and the marks then refer to it by id. The
        // marks go around the selection, so the whole paragraph is selected for them and released
        // afterwards.
        const comment = new DocComment(data.share())
        document.comments.add(comment)
        keepSelection(() => {
          selectAll(paragraph)
          addCommentMarks(paragraph, comment.id)
          removeSelection(paragraph)
        })
        return new ApiComment(comment)
      }),
    )
  }

  /** Inserts a paragraph before or after this one. `content` is its text, or a paragraph that isn't in any text yet. */
  InsertParagraph(content: unknown, position?: unknown, returnsNew?: unknown): ApiParagraph | null {
    const { element } = this
    const container = containerOf(element.parent)
    const isNew = typeof content === 'string'
    // A string gives a new paragraph from the same container. A given paragraph is inserted
    // itself, not as a copy.
    const added = isNew ? container?.createParagraph() : content instanceof ApiParagraph ? content.element : undefined
    // This paragraph must be in a text and the added one must not, or one paragraph would stand in
    // two places.
    if (!container || !isInText(element) || !added || isInText(added)) return null
    return change([element], null, () => {
      // An empty string adds no run, so the new paragraph stays empty.
      if (isNew && content !== '') addRunAtEnd(added, runWithText(content, added))
      // For a paragraph at index 4, "before" inserts at 4 and moves this one to 5. Any other
      // position, or none, inserts at 5.
      putBlocks(container, element.index + (position === 'before' ? 0 : 1), [added])
      // Returns the new paragraph only for exactly `true`, otherwise this one, so that further
      // calls continue from here.
      return returnsNew === true ? new ApiParagraph(added) : this
    })
  }

  /**
   * The cross-reference methods only bundle their arguments, and the helpers decide whether these
   * are valid. `separator` exists just for numbered paragraphs and bookmarks.
   */
  AddNumberedCrossRef(
    kind: unknown,
    target: unknown,
    isLink: unknown,
    withPlace: unknown,
    separator: unknown,
  ): boolean {
    return referToNumbered(this.element, { kind, target, isLink, withPlace, separator })
  }

  AddHeadingCrossRef(kind: unknown, target: unknown, isLink: unknown, withPlace: unknown): boolean {
    return referToHeading(this.element, { kind, target, isLink, withPlace })
  }

  AddBookmarkCrossRef(
    kind: unknown,
    target: unknown,
    isLink: unknown,
    withPlace: unknown,
    separator: unknown,
  ): boolean {
    return referToBookmark(this.element, { kind, target, isLink, withPlace, separator })
  }

  /**
   * Footnotes and endnotes share one helper and differ only in the kind of note that is passed.
   */
  AddFootnoteCrossRef(kind: unknown, target: unknown, isLink: unknown, withPlace: unknown): boolean {
    return referToNote(this.element, 'footnote', { kind, target, isLink, withPlace })
  }

  AddEndnoteCrossRef(kind: unknown, target: unknown, isLink: unknown, withPlace: unknown): boolean {
    return referToNote(this.element, 'endnote', { kind, target, isLink, withPlace })
  }

  AddCaptionCrossRef(label: unknown, kind: unknown, target: unknown, isLink: unknown, withPlace: unknown): boolean {
    return referToCaption(this.element, label, { kind, target, isLink, withPlace })
  }
}

// Runs when the module is loaded and lets `wrapObject` return this class for paragraphs. Undefined
// means that the element is of another type.
registerApiClass(element => (element instanceof CParagraph ? new ApiParagraph(element) : undefined))

/**
 * The run is made for the paragraph but isn't in its content yet. The caller has to add it.
 */
function runWithText(text: string, paragraph: CParagraph): CTextRun {
  const run = new CTextRun(paragraph)
  run.pr = paragraph.markPr
  addText(run, text)
  return run
}

/**
 * Returns the item for an object that a script adds to a paragraph. Undefined if it is already in a text, can't be in a
 * line or contains the paragraph.
 */
function itemFor(added: unknown, paragraph: CParagraph): ParagraphItem | undefined {
  const element = added instanceof ApiObject ? added.element : undefined
  const isDrawing = element instanceof GraphicObjectBase
  // A drawing isn't an item itself, so it skips both item tests. It gets the item that holds it at
  // the end.
  if (!element || (!isDrawing && (!isItem(element) || isItemInText(element)))) return undefined
  // Collects the paragraphs within the drawings of the added object, as one of them could be the
  // target.
  const inside = isDrawing ? (element.getParagraphs?.() ?? []) : runsIn(element).flatMap(drawnParagraphs)
  // Putting a drawing into a paragraph that it contains would nest the two without end.
  if ([...withDrawnParagraphs(inside)].includes(paragraph)) return undefined
  // If no `hold` is available, the result is undefined and `AddItem` returns false.
  return isDrawing ? scriptEditing().drawings.hold?.(element) : element
}

/**
 * The item itself if it is a run, or the runs inside an item that can have children. Other items
 * have none.
 */
function runsIn(item: ParagraphItem): readonly CTextRun[] {
  if (isTextRun(item)) return [item]
  return isItemParent(item) ? [...runsOf(item)] : []
}

/**
 * Recognises items by two of their members instead of by class, so a new class of items needs no
 * change here.
 */
function isItem(element: object): element is ParagraphItem {
  return 'itemKind' in element && 'collectText' in element
}
