import type { HtmlNode } from './html-node'
import type { Document } from '../../../word/document/document'
import { DocComment } from '../../../word/text/marks/doc-comment'
import type { CListDefinition } from '../../../word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../../../word/text/numbering/list-instance'
import { listRef } from '../../../word/text/props/list-ref'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { CRunElement } from '../../../word/text/run/run-element'
import { paragraphPropsOf, runPropsOf } from './html-look'
import type { PictureIds } from './html-pictures'
import { readOfficeComments } from './office-comments'
import { definitionOfOfficeList, type OfficeListItem, readMsoListLevels, rulesOfUse } from './office-lists'
import { StyleCascade } from './style-cascade'

export interface HtmlPasteOptions {
  /** Whether the content is pasted into a text document. */
  readonly isForDocument?: boolean
  readonly pictures: PictureIds
  /** Largest width of a picture, in mm. */
  readonly width: number
  /** Creates a picture that is inline with text. `width` and `height` are in mm. */
  createPicture(id: string, width: number, height: number): CRunElement
}

/**
 * Pasted HTML, and the temporary document that holds its lists and comments. All texts and tables of one paste share
 * it.
 */
export class HtmlSource {
  readonly styles: StyleCascade
  readonly document: Document
  readonly options: HtmlPasteOptions
  /** Comments by the name that marks in the text refer to, such as "AB_1". */
  private readonly comments = new Map<string, DocComment>()
  /** Ids of lists that an office program has written, by its names for them. */
  private readonly officeLists = new Map<string, string>()
  private readonly looks = new Map<string, Readonly<CRunProps>>()
  private readonly paragraphLooks = new Map<string, Readonly<CParagraphProps>>()

  constructor(root: HtmlNode, document: Document, options: HtmlPasteOptions) {
    this.styles = new StyleCascade(root)
    this.document = document
    this.options = options
    for (const [name, data] of readOfficeComments(root, this.styles)) {
      const comment = new DocComment(data.share())
      document.comments.putIn(document.comments.items.length, [comment])
      this.comments.set(name, comment)
    }
  }

  /** Returns the text properties of an element. `block` is the element that becomes the paragraph. */
  lookOf(node: HtmlNode, block: HtmlNode | undefined): Readonly<CRunProps> {
    const { styles, looks } = this
    // The background of a block isn't part of its text properties, so the key contains the block.
    const key = `${styles.lookOf(node)} ${block ? styles.lookOf(block) : -1} ${block?.name}`
    let known = looks.get(key)
    if (!known) {
      // Equal properties are shared, so that text of the same appearance becomes one run.
      const props = runPropsOf(node, styles, block)
      const content = JSON.stringify(props.toObject())
      known = looks.get(content) ?? props.share()
      looks.set(content, known).set(key, known)
    }
    return known
  }

  paragraphLookOf(block: HtmlNode): Readonly<CParagraphProps> {
    const { styles, paragraphLooks, document } = this
    const key = `${styles.lookOf(block)} ${block.name}`
    let known = paragraphLooks.get(key)
    if (!known) {
      const props = paragraphPropsOf(block, styles)
      const style = styleNameOf(block, styles)
      if (style !== undefined) props.PStyle = document.styles.findIdByName(style)
      paragraphLooks.set(key, (known = props.share()))
    }
    return known
  }

  /** Returns the comment about the text in the element, or undefined if there is none. */
  commentOn(node: HtmlNode): DocComment | undefined {
    return this.comments.get(this.styles.ownOf(node).get('mso-comment-reference') ?? '')
  }

  /** Adds a list with this definition and returns its id. */
  addList(definition: CListDefinition): string {
    const { numbering } = this.document
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    numbering.putIn(numbering.items.length, [definition, list])
    return list.id
  }

  listDefinition(id: string): CListDefinition | undefined {
    return this.document.numbering.findList(listRef(id, 0))?.definition
  }

  /** Returns the id of the list to which an item belongs that an office program has written. */
  officeList(item: OfficeListItem): string {
    const { officeLists, styles } = this
    const { listId, use } = item
    const name = `${listId} ${use}`
    let id = officeLists.get(name)
    if (id !== undefined) return id
    const { isSeparate, rules } = rulesOfUse(styles.atRules, item)
    // All uses without rules of their own are one list.
    if (!isSeparate) id = officeLists.get(listId)
    id ??= this.addList(definitionOfOfficeList(readMsoListLevels(rules, '@list', listId)))
    officeLists.set(name, id)
    if (!isSeparate) officeLists.set(listId, id)
    return id
  }
}

/**
 * Returns the name of the paragraph style: "heading 1" to "heading 6", or the name that an office program has written.
 * Returns undefined if there is none.
 */
function styleNameOf(block: HtmlNode, styles: StyleCascade): string | undefined {
  const [, level] = /^h([1-6])$/.exec(block.name) ?? []
  if (level !== undefined) return `heading ${level}`
  const named = styles.get(block, 'mso-style-name')
  return named?.replace(/^["']|["']$/g, '').split(/\\?,/)[0]
}
