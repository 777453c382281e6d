/** Parses HTML from outside, without running scripts or loading anything. */
import { html, parse, type TreeAdapter, type TreeAdapterTypeMap } from 'parse5'
import { decodeXmlText } from '../../base/package/xml-sax-parser'
import { CommentNode, HtmlNode, TextNode } from './html-node'

/** Largest depth of nested elements. Deeper HTML isn't written by people, and would block the page for long. */
const deepest = 500
/** Largest number of nodes. Longer HTML would block the page for long. */
const mostNodes = 1_000_000

type NodeTypes = TreeAdapterTypeMap<
  HtmlNode,
  HtmlNode,
  HtmlNode,
  HtmlNode,
  HtmlNode,
  HtmlNode,
  HtmlNode,
  HtmlNode,
  HtmlNode,
  HtmlNode
>

/**
 * Why HTML is rejected. HTML that is nested too deeply can still be pasted as text without tags. For HTML that is too
 * long this isn't done, because its words would run together.
 */
type Refusal = 'tooDeep' | 'tooLong'

class RefusedHtml extends Error {
  readonly reason: Refusal

  constructor(reason: Refusal) {
    super(reason)
    this.reason = reason
  }
}

const mathElements =
  'maction|merror|menclose|mfenced|mfrac|mi|mlabeledtr|mmultiscripts|mn|mo|mover|mpadded|mphantom|mprescripts|mroot|' +
  'mrow|ms|mspace|msqrt|mstyle|msub|msubsup|msup|mtable|mtd|mtext|mtr|munder|munderover|none|semantics'

/**
 * Empty MathML elements such as "<mrow/>". HTML ignores their "/" and would put what follows into them, so they get an
 * end tag.
 */
const emptyMath = new RegExp(`<((?:\\w+:)?(?:${mathElements}))(\\s[^<>]*)?/>`, 'gi')

/**
 * Parses HTML and reduces it to the part that is marked as copied. Returns the root node, or the reason why the HTML is
 * rejected.
 */
export function readHtmlOrRefuse(text: string): HtmlNode | Refusal {
  if (isTooLong(text)) return 'tooLong'
  try {
    const root = parse<NodeTypes>(text.replace(emptyMath, '<$1$2></$1>'), {
      treeAdapter: nodeAdapter(),
      scriptingEnabled: false,
    })
    keepFragment(root)
    return root
  } catch (cause) {
    if (cause instanceof RefusedHtml) return cause.reason
    throw cause
  }
}

/** Whether the HTML has too many tags and texts. They are counted before parsing, which would take seconds. */
function isTooLong(text: string): boolean {
  const starts = /<[a-z]|>[^<]/gi
  let count = 0
  while (starts.test(text)) if (++count > mostNodes) return true
  return false
}

/** Parses HTML like `readHtmlOrRefuse`, but returns undefined if it is rejected. */
export function readHtml(text: string): HtmlNode | undefined {
  const read = readHtmlOrRefuse(text)
  return read instanceof HtmlNode ? read : undefined
}

/** Returns the text of HTML that was rejected. */
export function textWithoutTags(text: string): string {
  return decodeXmlText(text.replace(/<[^<>]*>/g, '').replaceAll('&nbsp;', ' '))
}

function nodeAdapter(): TreeAdapter<NodeTypes> {
  let count = 0
  let depth = 0
  const create = (name: string, attributes?: Map<string, string>): HtmlNode => {
    if (++count > mostNodes) throw new RefusedHtml('tooLong')
    return new HtmlNode(name, attributes)
  }
  const createText = (name: string, text: string): HtmlNode => Object.assign(create(name), { text })
  const insert = (parent: HtmlNode, node: HtmlNode, before?: HtmlNode): void => {
    node.parent = parent
    const position = before ? parent.children.lastIndexOf(before) : -1
    if (position < 0) parent.children.push(node)
    else parent.children.splice(position, 0, node)
  }
  const insertText = (parent: HtmlNode, text: string, before?: HtmlNode): void => {
    const position = before ? parent.children.lastIndexOf(before) : parent.children.length
    const last = parent.children[position - 1]
    if (last?.name === TextNode) last.text += text
    else insert(parent, createText(TextNode, text), before)
  }
  // The content of `template` elements isn't part of the text.
  const templates = new Map<HtmlNode, HtmlNode>()
  return {
    adoptAttributes(node, attributes) {
      for (const { name, value } of attributes) if (!node.attributes.has(name)) node.attributes.set(name, value)
    },
    appendChild: insert,
    insertBefore: insert,
    createCommentNode: text => createText(CommentNode, text),
    createTextNode: text => createText(TextNode, text),
    createDocument: () => create('#document'),
    createDocumentFragment: () => create('#fragment'),
    createElement: (name, _namespace, attributes) =>
      create(name.toLowerCase(), new Map(attributes.map(attribute => [attribute.name, attribute.value]))),
    detachNode(node) {
      const { parent } = node
      const position = parent?.children.lastIndexOf(node) ?? -1
      if (position >= 0) parent?.children.splice(position, 1)
      node.parent = undefined
    },
    getAttrList: node => Array.from(node.attributes, ([name, value]) => ({ name, value })),
    getChildNodes: node => node.children,
    getCommentNodeContent: node => node.text,
    getDocumentMode: () => html.DOCUMENT_MODE.NO_QUIRKS,
    getDocumentTypeNodeName: () => '',
    getDocumentTypeNodePublicId: () => '',
    getDocumentTypeNodeSystemId: () => '',
    getFirstChild: node => node.children[0] ?? null,
    getNamespaceURI: () => html.NS.HTML,
    getNodeSourceCodeLocation: () => undefined,
    getParentNode: node => node.parent ?? null,
    getTagName: node => node.name,
    getTextNodeContent: node => node.text,
    getTemplateContent(node) {
      let content = templates.get(node)
      if (!content) templates.set(node, (content = new HtmlNode('#fragment')))
      return content
    },
    insertText,
    insertTextBefore: insertText,
    isCommentNode: (node): node is HtmlNode => node.name === CommentNode,
    isDocumentTypeNode: (node): node is HtmlNode => node.name === '#doctype',
    isElementNode: (node): node is HtmlNode => node.isElement,
    isTextNode: (node): node is HtmlNode => node.name === TextNode,
    setDocumentMode() {},
    setDocumentType() {},
    setNodeSourceCodeLocation() {},
    updateNodeSourceCodeLocation() {},
    setTemplateContent(node, content) {
      templates.set(node, content)
    },
    onItemPush() {
      if (++depth > deepest) throw new RefusedHtml('tooDeep')
    },
    onItemPop() {
      depth--
    },
  }
}

/**
 * Removes the content of the body before and after the two comments with which programs mark the copied part. Elements
 * around the copied part stay, because it inherits their styles.
 */
function keepFragment(root: HtmlNode): void {
  const mark = (name: string): HtmlNode | undefined => {
    for (const node of root.all()) if (node.name === CommentNode && node.text.trim() === name) return node
    return undefined
  }
  const [start, end] = [mark('StartFragment'), mark('EndFragment')]
  const body = root.find('body')
  if (!body) return
  const around = (node: HtmlNode | undefined, cut: (children: HtmlNode[], position: number) => void): void => {
    const path: HtmlNode[] = []
    for (let at = node; at && at !== body; at = at.parent) path.push(at)
    if (path.at(-1)?.parent !== body) return
    for (const at of path) cut(at.parent!.children, at.parent!.children.indexOf(at))
  }
  around(start, (children, position) => children.splice(0, position))
  around(end, (children, position) => children.splice(position + 1))
}
