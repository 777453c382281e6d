/*
 * Starts the mobile frame for PDF files and passes a function that imports the application when
 * called.
 */
import { startFrame } from '../../common/mobile/boot/start-frame'

void startFrame('pdf', () => import('./controller/application'))
