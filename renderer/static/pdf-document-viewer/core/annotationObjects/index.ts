export type { AnnotationDictionary } from './AnnotationDictionary'
export { colorToHex } from './colorToHex'
export {
  fromEngineInkList,
  fromEngineLineCoordinates,
  fromEngineQuadPoints,
  fromEngineVertices,
  fromPdfDateString,
} from './fromEngine'
export { readPageAnnotations } from './readPageAnnotations'
export { toAnnotationData } from './toAnnotationData'
export { toEngineAnnotationObjects, type ViewerAnnotationObjects } from './toEngineAnnotationObjects'
