/*
 * Puts random records of six property types through their stored forms, as bytes and as plain
 * objects, and expects them back unchanged.
 */
import { test } from 'vitest'
import { Random } from '../../../../../test/random'
import { expectStoredForms } from '../../../../../test/random-records'
import { CTableCellProps } from './cell-props'
import { CParagraphProps } from './paragraph-props'
import { CReviewInfo } from './review-info'
import { CTableRowProps } from './row-props'
import { CRunProps } from './run-props'
import { CTableProps } from './table-props'

const types = [CRunProps, CParagraphProps, CTableProps, CTableRowProps, CTableCellProps, CReviewInfo]

// Plain shadings pass through `CShading.setFromObject`, which can drop or add colours, so types
// with `Shd` are marked as corrected.
test.each(types.map(type => [type.name, type] as const))(
  '%s is unchanged after it is written and read, and after conversion to a plain object if it has no shading',
  (_, type) => expectStoredForms(type, new Random(8), 1000, { isCorrected: 'Shd' in type.rows }),
)
