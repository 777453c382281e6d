import type { CDataBinding } from '../control-kinds'
import type { CCustomXmlPart, XmlNode } from './custom-xml-part'

/** Place of a value in XML data: an element, or one of its attributes. */
export interface BoundPlace {
  readonly part: CCustomXmlPart
  readonly node: XmlNode
  readonly attribute: string | undefined
}

/** Matches one step of a path, such as "ns0:name[2]". */
const step = /^(?:([\w.-]+):)?([\w.-]+|\*)(?:\[(\d+)\])?$/
const mapping = /xmlns:([\w.-]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g

/**
 * Returns the place to which the path of a control leads. The path consists of steps with prefixes and positions, and
 * can end with an attribute or `text()`. Undefined for other paths, and if there is no such place.
 */
export function findBoundPlace(part: CCustomXmlPart, binding: Readonly<CDataBinding>): BoundPlace | undefined {
  const { prefixMappings = '', path = '' } = binding
  const prefixes = new Map(
    Array.from(prefixMappings.matchAll(mapping), ([, prefix, a, b]) => [prefix, a ?? b] as const),
  )
  const steps = path.split('/')
  if (steps.shift() !== '') return undefined
  if (steps.at(-1) === 'text()') steps.pop()
  const attribute = steps.at(-1)?.startsWith('@') ? steps.pop()?.slice(1) : undefined
  let node = part.root
  for (const each of steps) {
    const [, prefix, name, position = '1'] = step.exec(each) ?? []
    if (!node || name === undefined) return undefined
    const uri = prefix === undefined ? '' : prefixes.get(prefix)
    if (uri === undefined) return undefined
    node = childrenOf(node).get(nameIn(uri, name))?.[Number(position) - 1]
  }
  return node && node !== part.root ? { part, node, attribute } : undefined
}

/**
 * Child elements of each node by name. Data can have one row for each control, and searching all rows for each control
 * would be slow.
 */
const indexes = new WeakMap<XmlNode, ReadonlyMap<string, readonly XmlNode[]>>()

const nameIn = (uri: string, name: string): string => `${name} ${uri}`

/** Returns the child elements of a node by name and namespace. The name "*" means all elements of a namespace. */
function childrenOf(node: XmlNode): ReadonlyMap<string, readonly XmlNode[]> {
  const known = indexes.get(node)
  if (known) return known
  const index = new Map<string, XmlNode[]>()
  for (const child of node.children) {
    const [name = '', prefix = ''] = child.name.split(':').toReversed()
    for (const key of [nameIn(uriOf(child, prefix), name), nameIn(uriOf(child, prefix), '*')]) {
      const same = index.get(key)
      if (same) same.push(child)
      else index.set(key, [child])
    }
  }
  indexes.set(node, index)
  return index
}

function uriOf(node: XmlNode, prefix: string): string {
  let scope: XmlNode | undefined = node
  while (scope && !scope.declared.has(prefix)) scope = scope.parent
  return scope?.declared.get(prefix) ?? ''
}

export function valueAt({ node, attribute }: BoundPlace): string | undefined {
  return attribute === undefined ? node.text : node.attributes.get(attribute)
}

const entities: ReadonlyMap<string, string> = new Map([
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
  ['"', '&quot;'],
])

/** Escapes a value for XML. Document texts contain no characters that XML doesn't allow. */
const escapeValue = (text: string): string => text.replaceAll(/[&<>"]/g, sign => entities.get(sign) ?? '')

/**
 * Writes a value into the stored XML, which otherwise stays the same. The text of an element with child elements isn't
 * changed.
 */
export function setValueAt(place: BoundPlace, value: string): void {
  const { part, node, attribute } = place
  const { content } = part
  const written = escapeValue(value)
  if (attribute === undefined) {
    if (node.children.length > 0) return
    const tag = content.slice(node.start, node.contentStart)
    const isEmptyTag = tag.endsWith('/>')
    const opened = isEmptyTag ? `${tag.slice(0, -2).trimEnd()}>` : tag
    const closing = isEmptyTag ? `</${node.name}>` : ''
    const behind = content.slice(isEmptyTag ? node.contentStart : node.contentEnd)
    part.setContent(content.slice(0, node.start) + opened + written + closing + behind)
    return
  }
  const tag = content.slice(node.start, node.contentStart)
  const name = attribute.replaceAll(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`)
  const changed = tag.replace(new RegExp(String.raw`(\s${name}\s*=\s*)(?:"[^"]*"|'[^']*')`), (_all, before: string) => {
    return `${before}"${written}"`
  })
  if (changed !== tag) part.setContent(content.slice(0, node.start) + changed + content.slice(node.contentStart))
}
