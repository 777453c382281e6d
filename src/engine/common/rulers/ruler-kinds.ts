/*
 * Describes the object at the cursor as a union told apart by `kind`. Comparing `kind` with one of
 * the constants narrows the context to the data that belongs to it, as the drawing code does for
 * columns and tables.
 */
import type { Matrix2D } from '../graphics/matrix-2d'
import type { ColumnsRuler, HeaderFooterRuler, ParagraphRuler } from '../page/view-port'
import type { TableMarkup } from '../../word/tables/table-markup'

export const RULER_OBJECT_TYPE_PARAGRAPH = 1
export const RULER_OBJECT_TYPE_HEADER = 2
export const RULER_OBJECT_TYPE_FOOTER = 4
export const RULER_OBJECT_TYPE_TABLE = 8
export const RULER_OBJECT_TYPE_COLUMNS = 16

/** Object at the cursor, as the rulers show it. */
export type RulerContext =
  | { readonly kind: typeof RULER_OBJECT_TYPE_PARAGRAPH; readonly paragraph: ParagraphRuler | undefined }
  | { readonly kind: typeof RULER_OBJECT_TYPE_COLUMNS; readonly columns: ColumnsRuler }
  | {
      readonly kind: typeof RULER_OBJECT_TYPE_TABLE
      readonly table: TableMarkup
      /** Transform from the table's text to the page. */
      readonly transform: Readonly<Matrix2D> | undefined
    }
  | {
      /**
       * Comparing `kind` with either constant narrows to this shape, so code for both can read
       * `edges`.
       */
      readonly kind: typeof RULER_OBJECT_TYPE_HEADER | typeof RULER_OBJECT_TYPE_FOOTER
      readonly edges: HeaderFooterRuler
    }
