/** Styles of tables on PDF pages. They are the same as those on slides. Files only store their names. */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { findOrAddTableStyle } from '../../slide/model/offered-table-styles'
import type { CStyleCollection } from '../../word/text/styles/style-collection'

/** Returns the id of a style, which is created when it is first used. Undefined if there is no style with this name. */
export function tableStyleNamed(styles: CStyleCollection, name: string): string | undefined {
  return objectRegistry.withoutRegistration(() => runWithoutHistory(() => findOrAddTableStyle(styles, name)))
}
