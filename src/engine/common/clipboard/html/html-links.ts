import { externalAddress } from '../../base/links'
import type { HtmlNode } from './html-node'

/** Returns the address of a link that leads out of the page. Undefined for other links and elements. */
export function linkAddress(node: HtmlNode): string | undefined {
  return node.name === 'a' ? externalAddress(node.attribute('href')?.trim() ?? '') : undefined
}

/** Returns the address of the innermost link around a node that leads out of the page, or undefined if there is none. */
export function linkAround(node: HtmlNode): string | undefined {
  for (let at: HtmlNode | undefined = node; at; at = at.parent) {
    const address = linkAddress(at)
    if (address !== undefined) return address
  }
  return undefined
}
