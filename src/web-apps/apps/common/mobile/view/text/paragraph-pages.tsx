import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import type { ParagraphProperty } from '../../../../../../engine/word/blocks/paragraph-properties'
import type { CParagraphProps } from '../../../../../../engine/word/text/props/paragraph-props'
import { useServices } from '../../services/services-context'
import { Rows } from '../../ui/rows'
import { LengthRow, widestPage } from './number-rows'
import { storeSelectionFormat } from './selection-format'
import { textEditorOf } from './text-editor'

interface ParagraphLength {
  readonly title: string
  readonly valueOf: (paragraph: Readonly<CParagraphProps>) => number | undefined
  /** Smallest length, in mm. */
  readonly least: number
}

/** Lengths that the user can change step by step, by the names of their properties. */
const paragraphLengths = {
  spaceBefore: { title: 'textBefore', valueOf: ({ Spacing }) => Spacing.Before, least: 0 },
  spaceAfter: { title: 'textAfter', valueOf: ({ Spacing }) => Spacing.After, least: 0 },
  firstLineIndent: { title: 'textFirstLine', valueOf: ({ Ind }) => Ind.FirstLine, least: -widestPage },
  leftIndent: { title: 'textLeftIndent', valueOf: ({ Ind }) => Ind.Left, least: -widestPage },
  rightIndent: { title: 'textRightIndent', valueOf: ({ Ind }) => Ind.Right, least: -widestPage },
} as const satisfies Partial<Record<ParagraphProperty, ParagraphLength>>

/** In text from right to left, the left indent is the one at the end of the lines, which is stored as the right one. */
const mirrored: Partial<Record<ParagraphProperty, keyof typeof paragraphLengths>> = {
  leftIndent: 'rightIndent',
  rightIndent: 'leftIndent',
}

interface ParagraphPageProps {
  /** Additional settings of an application's paragraphs, above the distances. */
  readonly before?: ReactNode
  /** Additional settings of an application's paragraphs, below the distances. */
  readonly after?: ReactNode
}

export const ParagraphPage = observer(function ParagraphPage({ before, after }: ParagraphPageProps) {
  const services = useServices()
  const { paragraph } = storeSelectionFormat.format ?? {}
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const lengths = Object.entries(paragraphLengths) as [keyof typeof paragraphLengths, ParagraphLength][]
  return (
    <>
      {before}
      <Rows title={text('textDistances')}>
        {lengths.map(([name, { title, least }]) => {
          const changed = (paragraph?.Bidi && mirrored[name]) || name
          return (
            <LengthRow
              key={name}
              title={text(title)}
              length={paragraph && paragraphLengths[changed].valueOf(paragraph)}
              least={least}
              onChange={length => textEditorOf(services)?.zyl_setParagraphProperty(changed, length)}
            />
          )
        })}
      </Rows>
      {after}
    </>
  )
})
