/**
 * The scripts of an application need each other, as modules do. Apps open pages from disk too, where browsers refuse module
 * scripts, so the build turns each of these parts into a classic script for the page's own loader,
 * `web-apps/apps/common/mobile/boot/script-parts.ts`.
 */

import { posix } from 'node:path'
import { parseSync, type Plugin, Visitor } from 'vite'
import type { Script } from './bundle.ts'

/** Has to be there when parts are bundled. */
export function preparesParts(): Plugin {
  return {
    name: 'prepares-parts',
    enforce: 'post',
    transform: { filter: { code: /\bexport let / }, handler: announceChanges },
    // With other code around it, the same part gets another name.
    augmentChunkHash: () => asClassicPart.toString(),
  }
}

const exportedVariable = /\bexport let (\w+)/g

/**
 * Other parts have copies of what a module exports. An exported variable tells of each new value. Those of packages change
 * only while they load, before anybody has a copy.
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

/** Where styles were taken out, the bundler leaves comments between them. */
const importStatement = /^(?:\s|\/\*.*?\*\/)*import\s*(?:\{([^}]*)\}\s*from\s*)?["']([^"']+)["'];?/
const exportStatement = /export\s*\{([^}]*)\}(?:\s*from\s*["']([^"']+)["'])?;?\s*$/

/**
 * Parts import at their beginning and export at their end, both in lists of names. Functions that run at once stand in
 * brackets, for then browsers compile them with the script, and not a second time when they run.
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

/** Pairs: the name in the part that has it, and the name in the one that wants it. */
function namesIn(list: string): [string, string][] {
  return list.split(',').map(item => {
    const [name = '', other = name] = item.trim().split(' as ')
    return [name, other]
  })
}
