/** Styles of tables on PDF pages. They are the same as for other tables. Files only store their names. */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { addOwnTableStyle, defaultTableName } from '../../slide/model/default-table-style'
import { addDefaultTableStyle, defaultTableStyleNames } from '../../word/text/styles/default-table-styles'
import type { CStyleCollection } from '../../word/text/styles/style-collection'

export const tableStyleNames: readonly string[] = [defaultTableName, ...defaultTableStyleNames]

/** Returns the id of a style, which is created when it is first used. Undefined if there is no style with this name. */
export function tableStyleNamed(styles: CStyleCollection, name: string): string | undefined {
  const known = styles.findIdByName(name)
  if (known !== undefined || !tableStyleNames.includes(name)) return known
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() =>
      name === defaultTableName ? addOwnTableStyle(styles) : addDefaultTableStyle(styles, name)?.id,
    ),
  )
}
