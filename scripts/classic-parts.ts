/**
 * Turns the scripts of an application into "parts": classic scripts for the page's own loader,
 * `web-apps/apps/common/mobile/boot/script-parts.ts`. Parts need each other as modules do, but apps also open pages
 * from disk, where browsers refuse module scripts.
 */

import { posix } from 'node:path'
import { parseSync, type Plugin, Visitor } from 'vite'
import type { Script } from './bundle.ts'

/** Returns the build plugin that is required to bundle parts. */
export function preparesParts(): Plugin {
  return {
    name: 'prepares-parts',
    enforce: 'post',
    transform: { filter: { code: /\bexport let / }, handler: announceChanges },
    // The file name of a part also changes if the code that `asClassicPart` adds around it changes.
    augmentChunkHash: () => asClassicPart.toString(),
  }
}

const exportedVariable = /\bexport let (\w+)/g

/**
 * Makes assignments to exported variables announce each new value, because other parts have copies of them. Exported
 * variables of packages change only while the package loads, before there are copies.
 */
function announceChanges(code: string): string {
  const variables = new Set(Array.from(code.matchAll(exportedVariable), ([, name]) => name))
  const changes: number[] = []
  new Visitor({
    AssignmentExpression({ left, start }) {
      if (left.type === 'Identifier' ? variables.has(left.name) : left.type !== 'MemberExpression') changes.push(start)
    },
    UpdateExpression({ argument, start }) {
      if (argument.type === 'Identifier' && variables.has(argument.name)) changes.push(start)
    },
  }).visit(parseSync('module.js', code).program)
  return changes
    .sort((a, b) => b - a)
    .reduce((text, start) => `${text.slice(0, start)}$part.changed = ${text.slice(start)}`, code)
}

/** Matches an import statement and comments before it. The bundler leaves such comments where it removed styles. */
const importStatement = /^(?:\s|\/\*.*?\*\/)*import\s*(?:\{([^}]*)\}\s*from\s*)?["']([^"']+)["'];?/
const exportStatement = /export\s*\{([^}]*)\}(?:\s*from\s*["']([^"']+)["'])?;?\s*$/

/**
 * Returns a classic script that adds the part to the page's loader. `code` must import at its beginning and export at
 * its end, both in lists of names. The function is in brackets, because browsers then compile it with the script, and
 * not a second time when it runs.
 */
export function asClassicPart({ fileName, code }: Pick<Script, 'fileName' | 'code'>): string {
  const needed: string[] = []
  const need = (file: string) => `$part${needed.push(file)}`
  const copies: string[] = []
  let body = code
  for (let found; (found = importStatement.exec(body)); body = body.slice(found[0].length)) {
    const [, list, file = ''] = found
    const part = need(file)
    if (!list) continue
    const names = namesIn(list)
    const variables = names.map(([, name]) => name).join()
    copies.push(`var ${variables};${part}.copy(($from => ({${names.map(name => name.join(':')).join()}} = $from)));\n`)
  }
  body = body.replace(exportStatement, (_statement, list: string, file?: string) => {
    const from = file ? `${need(file)}.exports.` : ''
    return `;$part.publish((() => ({${namesIn(list).map(([name, exported]) => `${exported}:${from}${name}`)}})))`
  })
  body = body.replaceAll('import.meta', '$part.meta').replace(/\bimport\((?=["'`]\.)/g, '$part.import(')
  const parameters = ['$part', ...needed.map((_, index) => `$part${index + 1}`)].join()
  return `scriptParts.add(${JSON.stringify(posix.basename(fileName))}, ${JSON.stringify(needed)}, (async function (${parameters}) {
'use strict';
${copies.join('')}${body}
}))
`
}

/**
 * Returns each item of an import or export list as a pair: the name before "as" and the name after it. Without "as",
 * both names are the same.
 */
function namesIn(list: string): [string, string][] {
  return list.split(',').map(item => {
    const [name = '', other = name] = item.trim().split(' as ')
    return [name, other]
  })
}
