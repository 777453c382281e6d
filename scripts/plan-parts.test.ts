/*
 * Runs planParts on a small made-up module graph with two pages. One table holds both the graph
 * and the expected result: a substitute getModuleInfo turns the import strings of a row into
 * module ids, and the part planned for each path is compared with the one in its row. The paths
 * are significant, since planParts recognises start modules, readers and engine code by them.
 */
import type { Rolldown } from 'vite'
import { expect, test } from 'vitest'
import { sourceRoot } from './pages.ts'
import { planParts } from './plan-parts.ts'

/** Modules by path, each with its expected part and its imports. A star marks a dynamic import. */
const modules: Record<string, [part: string, imports: string]> = {
  'letters/mobile/start.ts': ['page-letters', 'bar.ts *letters/controller/application.tsx'],
  'sheets/mobile/start.ts': ['page-sheets', 'bar.ts *sheets/controller/application.tsx'],
  'bar.ts': ['page', ''],
  'letters/controller/application.tsx': ['page-letters', 'letters/panels.ts *engine/letters.ts'],
  'sheets/controller/application.tsx': ['page-sheets', '*engine/cells.ts'],
  'letters/panels.ts': ['page-letters', '*add.ts *edit.ts'],
  'add.ts': ['add-letters', 'rows.ts'],
  'edit.ts': ['edit-letters', 'rows.ts'],
  'rows.ts': ['screens-letters', ''],
  'engine/letters.ts': [
    'engine-letters',
    'engine/text.ts engine/common/binary/file.ts *engine/paste.ts *engine/drop.ts',
  ],
  'engine/common/binary/file.ts': ['engine-letters', '*engine/charts/read.ts *engine/maths/read.ts'],
  'engine/charts/read.ts': ['contents-charts-letters', 'engine/colours.ts engine/numbers.ts'],
  'engine/maths/read.ts': ['contents-maths-letters', 'engine/colours.ts'],
  'engine/colours.ts': ['contents-charts-maths-letters', ''],
  'engine/cells.ts': ['engine-sheets-later-letters', 'engine/text.ts engine/numbers.ts'],
  'engine/numbers.ts': ['engine-sheets-later-letters-contents', ''],
  'engine/text.ts': ['engine', ''],
  'engine/paste.ts': ['paste-letters', 'engine/html.ts'],
  'engine/drop.ts': ['drop-letters', 'engine/html.ts'],
  'engine/html.ts': ['commands-letters', 'engine/cells.ts'],
}

test('modules are grouped by the pages that need them, and by when they need them', () => {
  const id = (path: string) => `${sourceRoot}/${path}`
  const getModuleInfo = (module: string) => {
    // Splitting an empty string gives one empty name. Without the filter, a module with no imports
    // would seem to import the source root, for which the table has no row.
    const imports = modules[module.slice(sourceRoot.length + 1)]![1].split(' ').filter(Boolean)
    return {
      importedIds: imports.filter(path => !path.startsWith('*')).map(id),
      dynamicallyImportedIds: imports.filter(path => path.startsWith('*')).map(path => id(path.slice(1))),
    } as Rolldown.ModuleInfo
  }
  const plan = planParts(
    { letters: id('letters/mobile/start.ts'), sheets: id('sheets/mobile/start.ts') },
    getModuleInfo,
  )
  const parts = Object.keys(modules).map(path => [path, plan.get(id(path))!.part])
  expect(parts).toEqual(Object.entries(modules).map(([path, [part]]) => [path, part]))
  // The sheets page imports this module from its application.tsx, a start module, so it counts as
  // needed for the document. The letters page reaches it only through paste.ts or drop.ts and then
  // html.ts, which counts as later and is left out here.
  expect(plan.get(id('engine/cells.ts'))!.startsIn).toEqual(['sheets'])
})
