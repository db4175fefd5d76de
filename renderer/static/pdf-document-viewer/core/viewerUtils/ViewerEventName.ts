/** The events of a viewer's application bus and widget bus, and two marker attributes. */
export const ViewerEventName = {
  /** No event: `data-disable-drawing="true"` marks elements on which a press starts no drawing. */
  DISABLE_DRAWING: 'disable-drawing',
  /** No event: `data-disable-destroy-selection="true"` marks elements on which a press keeps the selection. */
  DISABLE_DESTROY_SELECTION: 'disable-destroy-selection',

  // application bus
  ANNOT_UPDATED: 'annot-updated',
  ANNOT_REMOVED: 'annot-removed',
  ANNOT_FOCUS: 'annot-focus',
  BLUR: 'blur',
  ANNOT_CREATED: 'annot-created',
  RESIZE_END: 'resize-end',
  MOVE_END: 'move-end',
  VERTEX_CHANGED: 'vertex-changed',
  SHOW_CTRL: 'show-ctrl',
  HIDE_CTRL: 'hide-ctrl',
  ANNOT_DESTROYED: 'annot-destroyed',
  OUTLINE_CHANGE: 'outline-change',
  CHANGE_CUSTOM_TYPE: 'change-custom-type',
  ANNOT_MOUSEDOWN: 'annot-mousedown',
  ANNOT_RENDERED: 'annot-rendered',
  ANNOT_TABLE_CELL_ACTIVE: 'annot-table-cell-active',
  ANNOT_TABLE_SPAN_CELL: 'annot-table-span-cell',
  ANNOT_TABLE_SPLIT_CELL: 'annot-table-split-cell',
  ANNOT_TABLE_LINE_CHANGED: 'annot-table-line-changed',

  // widget bus
  SHOW_WIDGET_TOOLBAR: 'show-widget-toolbar',
  HIDE_WIDGET_TOOLBAR: 'hide-widget-toolbar',
  UPDATE_WIDGET_TOOLBAR: 'update-widget-toolbar',
  SELECTION_CHANGED: 'selection-changed',
  WIDGET_DESTROYED: 'widget-destroyed',
  TEXT_SELECTED: 'text-selected',
  TEXT_COPIED: 'text-copied',
  WIDGET_POLYGON_VERTEX_CHANGED: 'widget-polygon-vertex-changed',
  WIDGET_POLYLINE_VERTEX_CHANGED: 'widget-polyline-vertex-changed',
  WIDGET_CREATED: 'widget-created',
  WIDGET_DRAWING_END: 'widget-drawing-end',
  ACROSS_PAGE_WIDGETS_DRAWING_END: 'across-page-widgets-drawing-end',
} as const
export type ViewerEventName = (typeof ViewerEventName)[keyof typeof ViewerEventName]
