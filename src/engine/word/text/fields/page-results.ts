import type { CSimpleField } from '../containers/simple-field'
import type { CRunProps } from '../props/run-props'
import { CPageCountItem, CPageNumberItem } from '../run/simple-elements'
import type { CTextRun } from '../run/text-run'
import { createTextRun } from './field-result'
import { FieldKind } from './instruction-rows'

/** Whether the field shows the number of the page on which it is drawn, or the number of pages. */
export function isShownByPage({ kind }: CSimpleField): boolean {
  return kind === FieldKind.Page || kind === FieldKind.NumPages
}

export function createPageResult(kind: FieldKind, pr: Readonly<CRunProps> | undefined): CTextRun {
  const run = createTextRun('', pr)
  run.fill([kind === FieldKind.Page ? new CPageNumberItem() : new CPageCountItem()])
  return run
}
