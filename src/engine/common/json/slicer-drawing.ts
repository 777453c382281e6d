/** JSON format of slicer panels. It contains only the name of the slicer, which remains in its workbook. */
import { SlicerShape } from '../../cell/pivot/slicer/slicer-shape'
import { registerDrawingForm } from './drawing-forms'
import { readCommon, writeCommon } from './drawings'
import { asText } from './json-forms'

registerDrawingForm('slicer', {
  type: 'slicer',
  write(_, drawing) {
    const { nvGraphicFramePr, spPr } = writeCommon(drawing)
    return { nvGraphicFramePr, spPr, name: drawing.props.slicerName }
  },
  read(reader, plain) {
    const panel = new SlicerShape()
    const props = readCommon(reader, plain, panel)
    props.slicerName = asText(plain.name)
    panel.props = props.share()
    return panel
  },
})
