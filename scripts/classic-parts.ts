/**
 * The scripts of an application need each other, as modules do. Apps open pages from disk too, where browsers refuse module
 * scripts, so the build turns each of these parts into a classic script for the page's own loader,
 * `web-apps/apps/common/mobile/boot/script-parts.ts`.
 */

import { posix } from 'node:path'
import { parseSync, type Plugin, type Rolldown, Visitor } from 'vite'

/** @param scripts the files that pages name, each with the files whose parts it brings; the build drops all others */
export function classicParts(scripts: ReadonlyMap<string, readonly string[]>): Plugin {
  return {
    name: 'classic-parts',
    enforce: 'post',
    transform: { filter: { code: /^export let /m }, handler: announceChanges },
    // With other code around it, the same part gets another name.
    augmentChunkHash: () => asClassicPart.toString(),
    generateBundle(_options, bundle) {
      const parts = Object.values(bundle).filter(output => output.type === 'chunk')
      const codes = new Map<string, string>()
      for (const [script, files] of scripts) {
        const brought = parts.filter(({ fileName }) => files.includes(fileName))
        // Parts without modules only tell import() under which names another part has what it wants.
        const isIndex = ({ fileName, moduleIds }: Rolldown.OutputChunk) =>
          moduleIds.length === 0 && brought.some(({ dynamicImports }) => dynamicImports.includes(fileName))
        const code = [...brought, ...parts.filter(isIndex)].map(part =>
          asClassicPart(part, posix.relative(posix.dirname(script), part.fileName)),
        )
        codes.set(script, code.join(''))
      }
      for (const part of parts) {
        const code = codes.get(part.fileName)
        if (code === undefined) delete bundle[part.fileName]
        else part.code = code
      }
    },
  }
}

/** Other parts have copies of what a module exports. An exported variable tells of each new value. */
function announceChanges(code: string): string {
  const { program } = parseSync('module.js', code)
  const variables = new Set<string>()
  for (const statement of program.body) {
    if (statement.type !== 'ExportNamedDeclaration' || statement.declaration?.type !== 'VariableDeclaration') continue
    for (const { id } of statement.declaration.declarations) if (id.type === 'Identifier') variables.add(id.name)
  }
  const assignments: number[] = []
  new Visitor({
    AssignmentExpression({ left, start }) {
      if (left.type === 'Identifier' && variables.has(left.name)) assignments.push(start)
    },
  }).visit(program)
  return assignments
    .sort((a, b) => b - a)
    .reduce((text, start) => `${text.slice(0, start)}$part.changed = ${text.slice(start)}`, code)
}

const importStatement = /^\s*import\s*(?:\{([^}]*)\}\s*from\s*)?["'`]([^"'`]+)["'`];?/
const exportStatement = /export\s*\{([^}]*)\};?\s*$/
const exportFromStatement = /^\s*export\s*\{([^}]*)\}\s*from\s*["'`]([^"'`]+)["'`];?\s*$/
const renaming = /([^\s,]+) as ([^\s,]+)/g

/** @param path of the part, seen from the file that it stands in */
function asClassicPart({ code, isEntry }: Rolldown.OutputChunk, path: string): string {
  const needed: string[] = []
  let copies = ''
  let body = code
  for (let found; (found = importStatement.exec(body)); body = body.slice(found[0].length)) {
    const [, names, from = ''] = found
    const part = `$part${needed.push(from)}`
    if (!names) continue
    copies += `var ${names.replace(renaming, '$2')};${part}.copy($from => ({${names.replace(renaming, '$1:$2')}} = $from));\n`
  }
  const [, namesFrom, from = ''] = exportFromStatement.exec(body) ?? []
  if (namesFrom) {
    const names = namesFrom.replace(renaming, '$2:$from.$1')
    body = `$part${needed.push(from)}.copy($from => $part.publish(() => ({${names}})))`
  }
  const exported = exportStatement.exec(body)?.[1]?.replace(renaming, '$2:$1')
  if (exported !== undefined) body = `${body.replace(exportStatement, '')};$part.publish(() => ({${exported}}))`
  body = body.replaceAll('import.meta', '$part.meta').replace(/\bimport\((?=["'`]\.)/g, '$part.import(')
  const parameters = ['$part', ...needed.map((_, index) => `$part${index + 1}`)].join()
  return `scriptParts.${isEntry ? 'start' : 'add'}(${JSON.stringify(path)}, ${JSON.stringify(needed)}, (async function (${parameters}) {
'use strict'
${copies}${body}
}))
`
}
