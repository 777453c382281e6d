/*
 * Renders the rows for editing the selected drawings: they open pages for fill, line and shape,
 * replace a picture, reorder and delete. The components read the selection through
 * `useSelectedDrawings`, which renders them again when it changes, and the two sets of rows vanish
 * once no drawing is selected. Order and shape type go through `change` as records that hold only
 * the fields to alter, while replacing a picture and deleting call the editor directly.
 */
import type { DrawingOrder } from '../../../../../../engine/common/drawing/control/commands/interface-records'
import { zyl_CShapeProperty } from '../../../../../../engine/common/drawing/control/commands/interface-records'
import { useServices } from '../../services/services-context'
import { Page, usePages } from '../../ui/pages'
import { Row, Rows } from '../../ui/rows'
import { PictureSources } from '../picture-sources'
import { ShapeGallery } from '../shape-gallery'
import { FillPage, LinePage } from './look-pages'
import { useDrawingTexts, useSelectedDrawings } from './selected-drawings'

/**
 * The rows appear in this sequence. Each title is a key that `useDrawingTexts` looks up under
 * `Drawings.`.
 */
const orders: readonly (readonly [order: DrawingOrder, title: string])[] = [
  ['front', 'textBringToFront'],
  ['forward', 'textBringForward'],
  ['backward', 'textSendBackward'],
  ['back', 'textSendToBack'],
]

/**
 * Tab with the settings of the selected shapes and pictures. `hasFill` is false if they contain nothing that could be
 * filled.
 */
export function DrawingTab({ hasFill = true }: { hasFill?: boolean }) {
  const text = useDrawingTexts()
  const pages = usePages()
  const drawings = useSelectedDrawings()
  if (!drawings) return null
  const { described, editor } = drawings
  // A slicer gets only the rows for order and deletion, so this must come before the fill, line
  // and replace rows are worked out.
  if (described.value.IsSlicer) return <ArrangeRows />
  const isPicture = described.kind === 'image'
  const isLocked = described.value.Locked === true
  // Without shape properties both values are undefined, which counts as neither a fixed form nor a
  // connector.
  const { HasFixedForm: hasFixedForm, stroke } = described.value.ShapeProperties ?? {}
  // Only connectors can change their arrows, and they have no area to fill.
  const isConnector = stroke?.canChangeArrows === true
  // Leaves the current page before the picture is replaced. The library path passes no address
  // instead, and so must call the editor directly within the tap.
  const replaceFrom = (address: string) => {
    pages.back()
    void editor.zyl_replaceImage(address)
  }
  return (
    <>
      <Rows>
        {!isPicture && hasFill && !isConnector && (
          <Row title={text('textFill')} opensPage isDisabled={isLocked} onClick={() => pages.open(<FillPage />)} />
        )}
        <Row title={text('textLine')} opensPage isDisabled={isLocked} onClick={() => pages.open(<LinePage />)} />
        {described.kind === 'shape' && !hasFixedForm && (
          <Row title={text('textReplace')} opensPage isDisabled={isLocked} onClick={() => pages.open(<ShapePage />)} />
        )}
      </Rows>
      {isPicture && (
        <PictureSources
          title={text('textReplace')}
          isDisabled={isLocked}
          onLibrary={() => void editor.zyl_replaceImage()}
          onAddress={replaceFrom}
        />
      )}
      <ArrangeRows />
    </>
  )
}

/**
 * Rows that move the selected drawings forwards or backwards, or delete them. They are the same for all kinds of
 * drawings.
 */
export function ArrangeRows() {
  const text = useDrawingTexts()
  const { mainPanels } = useServices()
  const drawings = useSelectedDrawings()
  if (!drawings) return null
  const { described, editor, change } = drawings
  const isLocked = described.value.Locked === true
  // A drawing in a line of text is never in front of anything.
  const hasOrder = described.value.IsInline !== true
  // The panel closes first because its rows describe the drawings that are about to disappear.
  const remove = () => {
    mainPanels.closeOptions('edit')
    editor.zyl_removeSelectedDrawings()
  }
  return (
    <>
      {hasOrder && (
        <Rows>
          {orders.map(([order, title]) => (
            <Row key={order} title={text(title)} isDisabled={isLocked} onClick={() => change({ Order: order })} />
          ))}
        </Rows>
      )}
      <Rows>
        <Row title={text('textDelete')} isDisabled={isLocked} onClick={remove} />
      </Rows>
    </>
  )
}

function ShapePage() {
  const text = useDrawingTexts()
  const { back } = usePages()
  const drawings = useSelectedDrawings()
  // This page has no early return, so the selection may be gone by now; then nothing changes, but
  // the page still closes. Choosing 'rect' sends a shape record whose `type` is 'rect', which
  // `change` wraps in the record for the whole drawing.
  const choose = (type: string) => {
    drawings?.change({ ShapeProperties: Object.assign(new zyl_CShapeProperty(), { type }) })
    back()
  }
  return (
    <Page title={text('textReplace')}>
      <ShapeGallery onChoose={choose} isForChange />
    </Page>
  )
}
