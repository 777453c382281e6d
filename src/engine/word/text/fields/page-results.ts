import type { CSimpleField } from '../containers/simple-field'
import type { CRunProps } from '../props/run-props'
import { CPageCountItem, CPageNumberItem } from '../run/simple-elements'
import type { CTextRun } from '../run/text-run'
import { createTextRun } from './field-result'
import { FieldKind } from './instruction-rows'

/** The field shows the number of the page for which it is drawn. A format of the field's own needs text. */
export function isShownByPage({ instruction }: CSimpleField): boolean {
  const isOfPage = instruction.kind === FieldKind.Page || instruction.kind === FieldKind.NumPages
  return isOfPage && instruction.allGiven('*').every(format => format.toUpperCase() === 'MERGEFORMAT')
}

export function createPageResult(kind: FieldKind, pr: Readonly<CRunProps> | undefined): CTextRun {
  const run = createTextRun('', pr)
  run.fill([kind === FieldKind.Page ? new CPageNumberItem() : new CPageCountItem()])
  return run
}
