/*
 * Offers a row in the drawing settings that opens a page with the six sides for alignment. A tap
 * on a side goes straight to the engine, which works on its current selection; no state is kept
 * here.
 */
import type { AlignmentSide } from '../../../../../../engine/common/drawing/control/commands/arranging'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { useSelectedDrawings } from '../../../../common/mobile/view/drawings/selected-drawings'
import { presentationOf } from '../../controller/presentation'

/**
 * Shown in this order: first the horizontal sides, then the vertical ones. The side is both the
 * key of the row and the argument of the engine command, while the title is a key below
 * "View.Edit".
 */
const sides: readonly (readonly [side: AlignmentSide, title: string, icon: string])[] = [
  ['left', 'textAlignLeft', 'align-start'],
  ['center', 'textAlignCenter', 'align-center'],
  ['right', 'textAlignRight', 'align-end'],
  ['top', 'textAlignTop', 'align-top'],
  ['middle', 'textAlignMiddle', 'align-middle'],
  ['bottom', 'textAlignBottom', 'align-bottom'],
]

/** Row that opens the page for aligning selected drawings on the slide. */
export function AlignRow() {
  const { translation } = useServices()
  const pages = usePages()
  // Only a value of exactly true disables the row. Without selected drawings or with an undefined
  // lock it stays enabled.
  const isLocked = useSelectedDrawings()?.described.value.Locked === true
  return (
    <Rows>
      <Row
        title={translation.t('View.Edit.textAlign')}
        opensPage
        isDisabled={isLocked}
        onClick={() => pages.open(<AlignPage />)}
      />
    </Rows>
  )
}

/**
 * The page stays open after a tap, so two alignments can follow each other, such as "left" and
 * then "top" for the upper left corner.
 */
function AlignPage() {
  const services = useServices()
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  return (
    <Page title={text('textAlign')}>
      <Rows>
        {sides.map(([side, title, icon]) => (
          <Row
            key={side}
            title={text(title)}
            icon={icon}
            onClick={() => presentationOf(services)?.zyl_alignDrawings(side)}
          />
        ))}
      </Rows>
    </Page>
  )
}
