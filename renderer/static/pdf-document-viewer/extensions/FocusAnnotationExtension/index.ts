export { FocusAnnotationExtension } from '@viewer/application/FocusAnnotationExtension'
