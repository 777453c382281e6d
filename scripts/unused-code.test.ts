/*
 * Checks findListFaults on sources held in memory, with page.ts as the only bundled file. Each
 * case puts its list into a small guide and compares the shortened faults.
 */
import { expect, test } from 'vitest'
import { findListFaults } from './unused-code.ts'

/**
 * limits.ts counts as used through the value import in page.ts, but the type import leaves plan.ts
 * unused. kinds.ts exports only a type, so it needs no entry.
 */
const sources = new Map([
  ['engine/cell/page.ts', "import { limit } from './limits'\nimport type { Plan } from './solver/plan'\nshow(limit)\n"],
  ['engine/cell/limits.ts', 'export const limit = 5\n'],
  ['engine/cell/kinds.ts', 'const kinds = [1] as const\nexport type Kind = (typeof kinds)[number]\n'],
  ['engine/cell/solver/plan.ts', 'export class Plan {}\n'],
  ['engine/cell/solver/report.ts', 'export function report() {}\n'],
  ['web-apps/store.ts', 'export const store = {}\n'],
])

test.each([
  ['`cell/solver`, `web-apps/store.ts`', []],
  ['`cell/solver/plan.ts`, `report.ts`, `web-apps/store.ts`', []],
  ['`cell/solver/report.ts`', ['No page runs `cell/solver/plan.ts`', 'No page runs `web-apps/store.ts`']],
  ['`cell/solver`, `web-apps/store.ts`, `cell/limits.ts`', ['A page runs `cell/limits.ts`']],
  ['`cell/solver`, `web-apps/store.ts`, `cell/gone`', ['There is no `cell/gone`']],
])('if the list of code that no page runs is %s, these faults are found: %j', (files, faults) => {
  // The tables around the section name files without sources, which would be reported if they were
  // read.
  const guide = `| \`a/b.ts\` |\n## Code that no page runs\n| subject | ${files} |\n## Tests\n| \`c/d.ts\` |\n`
  const found = findListFaults(guide, sources, ['engine/cell/page.ts'])
  expect(found.map(fault => fault.replace(/\.( .*|$)/, ''))).toEqual(faults)
})
