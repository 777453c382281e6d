/*
 * Compares the tables in docs/embedding.md with the names in the program, so that a name added or
 * renamed on one side alone fails a test. Some expected names come from objects and constants that
 * are imported here, others are captured by patterns from the text of source files. Each row of
 * the test pairs a heading of the guide with such a list. The patterns depend on how the source is
 * written, so restyling a matched line can change the result.
 */
import { globSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { AppInfo } from '../src/editor91/app-info'
import { NativeStandIn, type Phone } from '../src/editor91/debug/support/native-stand-in'
import { hostSettings } from '../src/editor91/host-settings'
import { createNativeEntryPoints } from '../src/editor91/native-entry-points'
import { c_oZylError, concernsApp } from '../src/engine/common/base/constants/error-ids'
import { createPageFunctions } from '../src/pdf_editor/web/page-functions'
import { acceptedFileTypes } from '../src/web-apps/apps/api/documents/file-types'
import { EDITOR_ERROR, Report } from '../src/web-apps/apps/common/mobile/boot/script-error-watch'
import { sourceRoot } from './pages'

const guide = readFileSync(`${sourceRoot}/../docs/embedding.md`, 'utf8')

/** Returns the names in the first column of the table below a heading of the guide. */
function namesBelow(heading: string): string[] {
  // The next heading of any level ends the section. A missing heading gives an empty text and thus
  // no names, which differs from every list that has some.
  const section = guide.split(/^#+ /m).find(part => part.startsWith(`${heading}\n`)) ?? ''
  // A row counts if its first cell starts with a backtick, so a plain header and the line of
  // dashes drop out.
  const firstCells = [...section.matchAll(/^\| (`[^|]+)\|/gm)].map(([, cell = '']) => cell)
  // One cell can hold several names in backticks. A name listed twice stays twice, unlike in
  // `namesInSource`.
  return firstCells.flatMap(cell => Array.from(cell.matchAll(/`(\w+)`/g), ([, name = '']) => name)).sort()
}

/** Returns everything that the first group of `pattern` matches in the source files, without duplicates. */
function namesInSource(files: string, pattern: RegExp): string[] {
  const texts = globSync(files, { cwd: sourceRoot }).map(file => readFileSync(`${sourceRoot}/${file}`, 'utf8'))
  return [...new Set(texts.flatMap(text => Array.from(text.matchAll(pattern), ([, name = '']) => name)))].sort()
}

const errorCodes = [
  c_oZylError.ID.FontRegistryUnreadableError,
  ...Object.values(Report).map(kind => EDITOR_ERROR + kind),
  ...Object.values(c_oZylError.ID).filter(concernsApp),
]

/**
 * Parameters are found only if they are read through a variable with one of these three names.
 */
const parameter = /\b(?:params|queryParams|parameters)\.get\('(\w+)'\)/g
/** Commands that the editor doesn't handle. */
const waiting = namesInSource('web-apps/apps/api/documents/frame-messages.ts', /^  (\w+): '/gm)
/**
 * The lookahead tests the string of the command, but the group captures the name of the field,
 * which is what the guide has to list.
 */
const heardCommand = new RegExp(`readonly (\\w+) = this\\.#command\\('(?!${waiting.join('|')})`, 'g')
const plugins = 'engine/common/plugins'
const appInfo = new AppInfo('')
/**
 * An empty object is enough as the phone, because only the keys of the bridge object are read.
 */
const standIn = new NativeStandIn({} as Phone, createNativeEntryPoints(appInfo))

// Names written out in a row, such as `openDocument`, are added to those that its pattern finds
// and need upkeep by hand. The glob ending in `[!t].ts` skips test files, but also any other file
// whose name ends in t.
test.each<[heading: string, names: string[]]>([
  [
    'Parameters of the editor page',
    [...namesInSource('editor91/*.ts', parameter), ...Object.values(hostSettings.analyticsKeyParameters)],
  ],
  ['File types', Array.from(acceptedFileTypes).flatMap(([type, kind]) => (/diagram/.test(kind) ? [] : [type]))],
  ['Error codes', errorCodes.map(String)],
  ['Functions of the app', Object.keys(standIn.bridgeObject())],
  ['Functions of the editor page', Object.keys(createNativeEntryPoints(appInfo))],
  [
    'Events of the editor',
    namesInSource('web-apps/apps/common/mobile/boot/gateway.ts', /(?:this\.post\(|event: )'(\w+)'/g),
  ],
  [
    'Commands of the editor',
    [
      ...namesInSource('web-apps/apps/api/documents/editor-commands.ts', heardCommand),
      'openDocument',
      'grabFocus',
      'destroyEditor',
    ],
  ],
  [
    'Description of a plugin',
    namesInSource(`${plugins}/plugin-descriptor.ts`, /[mM]ember\([\w.]+, '((?!isConnector)\w+)'/g),
  ],
  [
    'Messages to plugins',
    namesInSource(
      `${plugins}/{plugins-manager,plugin-requests,event-listeners}.ts`,
      /(?:type: |send\(run, |answer\()'(\w+)'/g,
    ),
  ],
  ['Messages from plugins', namesInSource(`${plugins}/plugin-requests.ts`, /type === '(\w+)'/g)],
  [
    'Methods for plugins',
    namesInSource(
      'engine/{word/editor/plugin,common/editor/embedded-object}-methods.ts',
      /^ +(?:async )?(\w+(?:Fields|Objects?))[:(]/gm,
    ),
  ],
  [
    'Events for plugins',
    [...namesInSource(`${plugins}/editor-events.ts`, /sendPluginEvent\('(\w+)'/g), 'onDocumentContentReady'],
  ],
  ['Parameters of the PDF page', namesInSource('pdf_editor/web/*.ts', parameter)],
  ['Functions of the app for the PDF page', namesInSource('pdf_editor/web/*[!t].ts', /\.call\('(\w+)'/g)],
  ['Functions of the PDF page', Object.keys(createPageFunctions({ eventBus: {} as never }))],
  ['Values of the template', namesInSource('web-apps/apps/api/wopi/editor-wopi.html', /{{(\w+)}}/g)],
])('the guide lists exactly the existing names: %s', (heading, names) => {
  expect(namesBelow(heading)).toEqual(names.sort())
})
