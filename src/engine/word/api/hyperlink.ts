/*
 * Gives scripts access to items within a line of text, and turns the selection of a paragraph into
 * a link. `ApiInlineItem` holds what links and inline controls have in common, and its subclasses
 * add the rest. `linkSelection` checks the address with `addressOf` before it touches the
 * paragraph, and unlike `Remove` it doesn't call `change` itself.
 */
import { completeAddress, hasScheme, maxHyperlinkLength } from '../../common/base/links'
import { writeInline } from '../../common/json/text/content'
import { writeJson } from '../../common/json/write-json'
import { addHyperlink } from '../text/containers/add-hyperlink'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import type { CParagraph } from '../text/paragraph/paragraph'
import { textOfItem } from '../text/paragraph/paragraph-text'
import type { ParagraphItem } from '../text/item-contract'
import { ApiObject, registerApiClass, textOr, wrapObject } from './api-object'
import { change } from './script-change'
import { textOptionsOf } from './text-options'
import { isItemInText, removeInlineItem } from './text-places'

/** Item in a line of text, for scripts. */
export abstract class ApiInlineItem<Item extends ParagraphItem = ParagraphItem> extends ApiObject<Item> {
  GetText(options?: unknown): string {
    return textOfItem(this.element, textOptionsOf(options))
  }

  /**
   * Bookmarks are left out, so that adding the copy to the document doesn't repeat them.
   */
  Copy(): ApiObject | null {
    return wrapObject(this.element.copy({ withBookmarks: false }))
  }

  /**
   * Returns false for an item that isn't in a text, such as a new copy.
   */
  Remove(): boolean {
    const item = this.element
    if (!isItemInText(item)) return false
    return change([item], false, () => {
      removeInlineItem(item)
      return true
    })
  }

  ToJSON(): string {
    return writeJson(writer => writeInline(writer, this.element))
  }
}

export class ApiHyperlink extends ApiInlineItem<CHyperlinkContainer> {
  protected readonly kindName = 'hyperlink'

  GetLinkedText(): string {
    return this.GetText()
  }

  GetLink(): string | null {
    return this.element.address ?? null
  }
}

registerApiClass(element => (element instanceof CHyperlinkContainer ? new ApiHyperlink(element) : undefined))

/** Adds a link to the selected text of a paragraph. Returns null if `link` isn't an address. */
export function linkSelection(paragraph: CParagraph, link: unknown, tip: unknown): ApiHyperlink | null {
  const address = addressOf(link)
  const hyperlink = address === undefined ? undefined : addHyperlink(paragraph, { address, tooltip: textOr(tip, '') })
  return hyperlink ? new ApiHyperlink(hyperlink) : null
}

/**
 * Returns the address to store, or undefined if the link is empty, too long or can't be completed.
 * A link with a scheme is kept, and others go through `completeAddress`. Encoded spaces are
 * decoded in both cases, so "a%20b" ends as "a b", while other escapes stay.
 */
export function addressOf(link: unknown): string | undefined {
  if (typeof link !== 'string' || link === '' || link.length > maxHyperlinkLength) return undefined
  return (hasScheme(link) ? link : completeAddress(link))?.replaceAll('%20', ' ')
}
