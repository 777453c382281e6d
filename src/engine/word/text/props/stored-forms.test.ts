import { test } from 'vitest'
import { Random } from '../../../../../test/random'
import { expectStoredForms } from '../../../../../test/random-records'
import { CTableCellProps } from './cell-props'
import { CParagraphProps } from './paragraph-props'
import { CReviewInfo } from './review-info'
import { CTableRowProps } from './row-props'
import { CRunProps } from './run-props'
import { CTableProps } from './table-props'

test.each([CRunProps, CParagraphProps, CTableProps, CTableRowProps, CTableCellProps, CReviewInfo])(
  '%o survives the history form, and what holds no shading the plain one',
  type => expectStoredForms(type, new Random(8), 1000, { isCorrected: 'Shd' in type.rows }),
)
