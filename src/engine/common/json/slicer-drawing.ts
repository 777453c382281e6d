/** Panels of slicers, for whoever writes the drawings of sheets. The slicer itself stays in its workbook: JSON has its name. */
import { SlicerShape } from '../../cell/pivot/slicer/slicer-shape'
import { registerDrawingForm } from './drawing-forms'
import { readCommon, writeCommon } from './drawings'
import { textOf } from './json-forms'

registerDrawingForm('slicer', {
  type: 'slicer',
  write(_, drawing) {
    const { nvGraphicFramePr, spPr } = writeCommon(drawing)
    return { nvGraphicFramePr, spPr, name: drawing.props.slicerName }
  },
  read(reader, plain) {
    const panel = new SlicerShape()
    const props = readCommon(reader, plain, panel)
    props.slicerName = textOf(plain.name)
    panel.props = props.share()
    return panel
  },
})
