/** Name of text nodes. */
export const TextNode = '#text'
/** Name of comment nodes. */
export const CommentNode = '#comment'

/**
 * A node of HTML that was copied from outside. It isn't part of the page, so that no scripts run and no pictures load.
 */
export class HtmlNode {
  /** Tag name in lower case, or `TextNode` or `CommentNode`. */
  readonly name: string
  /** Attribute values by name. The names are in lower case. */
  readonly attributes: Map<string, string>
  /** Text of a text or comment node. Empty for elements. */
  text = ''
  parent: HtmlNode | undefined = undefined
  readonly children: HtmlNode[] = []
  /** Declarations of the element itself, cached by `StyleCascade`. */
  ownStyle: ReadonlyMap<string, string> | undefined = undefined
  /** Result of `StyleCascade.lookOf`, or -1 if it isn't known yet. */
  lookNumber = -1

  constructor(name: string, attributes = new Map<string, string>()) {
    this.name = name
    this.attributes = attributes
  }

  get isElement(): boolean {
    return !this.name.startsWith('#')
  }

  attribute(name: string): string | undefined {
    return this.attributes.get(name)
  }

  /** Returns the node and all its descendants in reading order. */
  *all(): Generator<HtmlNode> {
    const pending: HtmlNode[] = [this]
    for (let node = pending.pop(); node; node = pending.pop()) {
      yield node
      for (let i = node.children.length - 1; i >= 0; i--) pending.push(node.children[i]!)
    }
  }

  find(name: string): HtmlNode | undefined {
    for (const node of this.all()) if (node.name === name) return node
    return undefined
  }

  /** The text of all descendants, without comments. */
  get innerText(): string {
    let text = ''
    for (const node of this.all()) if (node.name === TextNode) text += node.text
    return text
  }
}
