/** Names of nodes that are no elements. */
export const TextNode = '#text'
export const CommentNode = '#comment'

/** A piece of HTML that was read from outside. It belongs to no page: nothing in it runs or loads. */
export class HtmlNode {
  /** That of the element in small letters, or `TextNode` or `CommentNode`. */
  readonly name: string
  /** By their names in small letters. */
  readonly attributes: Map<string, string>
  /** Of texts and comments. */
  text = ''
  parent: HtmlNode | undefined = undefined
  readonly children: HtmlNode[] = []
  /** What `StyleCascade` has found out. */
  ownStyle: ReadonlyMap<string, string> | undefined = undefined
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

  /** The node and all below it, in reading order. */
  *all(): Generator<HtmlNode> {
    const left: HtmlNode[] = [this]
    for (let node = left.pop(); node; node = left.pop()) {
      yield node
      for (let i = node.children.length - 1; i >= 0; i--) left.push(node.children[i]!)
    }
  }

  find(name: string): HtmlNode | undefined {
    for (const node of this.all()) if (node.name === name) return node
    return undefined
  }

  /** All texts below, without comments. */
  get innerText(): string {
    let text = ''
    for (const node of this.all()) if (node.name === TextNode) text += node.text
    return text
  }
}
