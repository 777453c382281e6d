/** Tables on PDF pages have the styles of other tables. Files only name them. */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { addOwnTableStyle, defaultTableName } from '../../slide/model/default-table-style'
import { addDefaultTableStyle, defaultTableStyleNames } from '../../word/text/styles/default-table-styles'
import type { CStyleCollection } from '../../word/text/styles/style-collection'

export const tableStyleNames: readonly string[] = [defaultTableName, ...defaultTableStyleNames]

/** The id of a style, which comes with its first table. Undefined for a name that is none of them. */
export function tableStyleNamed(styles: CStyleCollection, name: string): string | undefined {
  const known = styles.findIdByName(name)
  if (known !== undefined || !tableStyleNames.includes(name)) return known
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() =>
      name === defaultTableName ? addOwnTableStyle(styles) : addDefaultTableStyle(styles, name)?.id,
    ),
  )
}
