// No element has an `id`: several viewers share a page, and each finds its own by `data-id`.

type Control = [dataId: string, tabIndex: number, l10nId: string, tooltip: string, label: string, classes?: string]

function control(kind: string, [dataId, tabIndex, l10nId, tooltip, label, classes]: Control, attributes: string) {
  const tag = attributes.startsWith('href') ? 'a' : 'button'
  return `<${tag} ${tag === 'button' ? 'type="button"' : ''} data-id="${dataId}"
    class="${classes ? `${kind} ${classes}` : kind}" title="${tooltip}" tabindex="${tabIndex}"
    data-l10n-id="${l10nId}" ${attributes}><span data-l10n-id="${l10nId}_label">${label}</span></${tag}>`
}

const toolbarButton = (description: Control, attributes = '') => control('toolbarButton', description, attributes)
const menuButton = (description: Control, attributes = '') => control('secondaryToolbarButton', description, attributes)

const dialogButton = (dataId: string, l10nId: string, label: string) =>
  `<button type="button" data-id="${dataId}" class="overlayButton"><span data-l10n-id="${l10nId}">${label}</span></button>`

const findOption = (dataId: string, tabIndex: number, l10nId: string, text: string) => `
  <label class="toolbarLabel findOption">
    <input type="checkbox" data-id="${dataId}" class="toolbarField" tabindex="${tabIndex}">
    <span class="findOptionText" data-l10n-id="${l10nId}">${text}</span>
  </label>`

const percentOption = (scale: number) =>
  `<option title="" value="${scale / 100}" data-l10n-id="page_scale_percent" data-l10n-args='{"scale":${scale}}'>${scale}%</option>`

const property = (name: string, l10nId: string, caption: string) =>
  `<div class="row"><span data-l10n-id="document_properties_${l10nId}">${caption}</span><p data-id="${name}Field">-</p></div>`

const COLLAPSED = 'aria-expanded="false"'
const BOOKMARK_TOOLTIP = 'Current view (copy or open in new window)'
const PRESENTATION_TOOLTIP = 'Switch to Presentation Mode'
const BUTTON_SEPARATOR = '<div class="splitToolbarButtonSeparator"></div>'
const MENU_SEPARATOR = '<div class="horizontalToolbarSeparator"></div>'

const sidebar = `
<div data-id="sidebarContainer">
  <div data-id="toolbarSidebar">
    <div data-id="toolbarSidebarLeft">
      <div class="splitToolbarButton toggled">
        ${toolbarButton(['viewThumbnail', 2, 'thumbs', 'Show Thumbnails', 'Thumbnails', 'toggled'])}
        ${toolbarButton(['viewOutline', 3, 'document_outline', 'Show Document Outline (double-click to expand/collapse all items)', 'Document Outline'])}
        ${toolbarButton(['viewAttachments', 4, 'attachments', 'Show Attachments', 'Attachments'])}
        ${toolbarButton(['viewLayers', 5, 'layers', 'Show Layers (double-click to reset all layers to the default state)', 'Layers'])}
      </div>
    </div>
    <div data-id="toolbarSidebarRight">
      <div data-id="outlineOptionsContainer" class="hidden">
        <div class="verticalToolbarSeparator"></div>
        ${toolbarButton(['currentOutlineItem', 6, 'current_outline_item', 'Find Current Outline Item', 'Current Outline Item'], 'disabled')}
      </div>
    </div>
  </div>
  <div data-id="sidebarContent">
    <div data-id="thumbnailView"></div>
    <div data-id="outlineView" class="hidden"></div>
    <div data-id="attachmentsView" class="hidden"></div>
    <div data-id="layersView" class="hidden"></div>
  </div>
  <div data-id="sidebarResizer"></div>
</div>`

const findBar = `
<div data-id="findbar" class="findbar hidden doorHanger">
  <div data-id="findbarInputContainer">
    <input data-id="findInput" class="toolbarField" title="Find" placeholder="Find in document…" tabindex="91" data-l10n-id="find_input">
    <div class="splitToolbarButton">
      ${toolbarButton(['findPrevious', 92, 'find_previous', 'Find the previous occurrence of the phrase', 'Previous', 'findPrevious'])}
      ${BUTTON_SEPARATOR}
      ${toolbarButton(['findNext', 93, 'find_next', 'Find the next occurrence of the phrase', 'Next', 'findNext'])}
    </div>
  </div>
  <div data-id="findbarOptionsOneContainer">
    ${findOption('findHighlightAll', 94, 'find_highlight', 'Highlight All')}
    ${findOption('findMatchCase', 95, 'find_match_case_label', 'Match Case')}
  </div>
  <div data-id="findbarOptionsTwoContainer">
    ${findOption('findMatchDiacritics', 96, 'find_match_diacritics_label', 'Match Diacritics')}
    ${findOption('findEntireWord', 97, 'find_entire_word_label', 'Whole Words')}
  </div>
  <div class="findbarMessageContainer" aria-live="polite"><span data-id="findResultsCount" class="toolbarLabel"></span></div>
  <div class="findbarMessageContainer" aria-live="polite"><span data-id="findMsg" class="toolbarLabel"></span></div>
</div>`

const secondaryToolbar = `
<div data-id="secondaryToolbar" class="secondaryToolbar hidden doorHangerRight">
  <div data-id="secondaryToolbarButtonContainer">
    ${menuButton(['secondaryPresentationMode', 51, 'presentation_mode', PRESENTATION_TOOLTIP, 'Presentation Mode', 'presentationMode visibleLargeView'])}
    ${menuButton(['secondaryOpenFile', 52, 'open_file', 'Open File', 'Open', 'openFile visibleLargeView'])}
    ${menuButton(['secondaryPrint', 53, 'print', 'Print', 'Print', 'print visibleMediumView'])}
    ${menuButton(['secondaryDownload', 54, 'download', 'Download', 'Download', 'download visibleMediumView'])}
    ${menuButton(['secondaryViewBookmark', 55, 'bookmark', BOOKMARK_TOOLTIP, 'Current View', 'bookmark visibleSmallView'], 'href="#"')}
    <div class="horizontalToolbarSeparator visibleLargeView"></div>
    ${menuButton(['firstPage', 56, 'first_page', 'Go to First Page', 'Go to First Page', 'firstPage'])}
    ${menuButton(['lastPage', 57, 'last_page', 'Go to Last Page', 'Go to Last Page', 'lastPage'])}
    ${MENU_SEPARATOR}
    ${menuButton(['pageRotateCw', 58, 'page_rotate_cw', 'Rotate Clockwise', 'Rotate Clockwise', 'rotateCw'])}
    ${menuButton(['pageRotateCcw', 59, 'page_rotate_ccw', 'Rotate Counterclockwise', 'Rotate Counterclockwise', 'rotateCcw'])}
    ${MENU_SEPARATOR}
    ${menuButton(['cursorSelectTool', 60, 'cursor_text_select_tool', 'Enable Text Selection Tool', 'Text Selection Tool', 'selectTool toggled'])}
    ${menuButton(['cursorHandTool', 61, 'cursor_hand_tool', 'Enable Hand Tool', 'Hand Tool', 'handTool'])}
    ${MENU_SEPARATOR}
    ${menuButton(['scrollPage', 62, 'scroll_page', 'Use Page Scrolling', 'Page Scrolling', 'scrollPage'])}
    ${menuButton(['scrollVertical', 63, 'scroll_vertical', 'Use Vertical Scrolling', 'Vertical Scrolling', 'scrollVertical toggled'])}
    ${menuButton(['scrollHorizontal', 64, 'scroll_horizontal', 'Use Horizontal Scrolling', 'Horizontal Scrolling', 'scrollHorizontal'])}
    ${menuButton(['scrollWrapped', 65, 'scroll_wrapped', 'Use Wrapped Scrolling', 'Wrapped Scrolling', 'scrollWrapped'])}
    ${MENU_SEPARATOR}
    ${menuButton(['spreadNone', 66, 'spread_none', 'Do not join page spreads', 'No Spreads', 'spreadNone toggled'])}
    ${menuButton(['spreadOdd', 67, 'spread_odd', 'Join page spreads starting with odd-numbered pages', 'Odd Spreads', 'spreadOdd'])}
    ${menuButton(['spreadEven', 68, 'spread_even', 'Join page spreads starting with even-numbered pages', 'Even Spreads', 'spreadEven'])}
    ${MENU_SEPARATOR}
    ${menuButton(['documentProperties', 69, 'document_properties', 'Document Properties…', 'Document Properties…', 'documentProperties'])}
  </div>
</div>`

const toolbar = `
<div class="toolbar">
  <div data-id="toolbarContainer">
    <div data-id="toolbarViewer">
      <div data-id="toolbarViewerLeft">
        ${toolbarButton(['sidebarToggle', 11, 'toggle_sidebar', 'Toggle Sidebar', 'Toggle Sidebar'], COLLAPSED)}
        <div class="toolbarButtonSpacer"></div>
        ${toolbarButton(['viewFind', 12, 'findbar', 'Find in Document', 'Find'], COLLAPSED)}
        <div class="splitToolbarButton hiddenSmallView">
          ${toolbarButton(['previous', 13, 'previous', 'Previous Page', 'Previous', 'pageUp'])}
          ${BUTTON_SEPARATOR}
          ${toolbarButton(['next', 14, 'next', 'Next Page', 'Next', 'pageDown'])}
        </div>
        <input type="number" data-id="pageNumber" class="toolbarField pageNumber" title="Page" value="1" size="4" min="1"
          tabindex="15" data-l10n-id="page" autocomplete="off">
        <span data-id="numPages" class="toolbarLabel"></span>
      </div>
      <div data-id="toolbarViewerRight">
        ${toolbarButton(['presentationMode', 31, 'presentation_mode', PRESENTATION_TOOLTIP, 'Presentation Mode', 'presentationMode hiddenLargeView'])}
        ${toolbarButton(['openFile', 32, 'open_file', 'Open File', 'Open', 'openFile hiddenLargeView'])}
        ${toolbarButton(['print', 33, 'print', 'Print', 'Print', 'print hiddenMediumView'])}
        ${toolbarButton(['download', 34, 'download', 'Download', 'Download', 'download hiddenMediumView'])}
        ${toolbarButton(['viewBookmark', 35, 'bookmark', BOOKMARK_TOOLTIP, 'Current View', 'bookmark hiddenSmallView'], 'href="#"')}
        <div class="verticalToolbarSeparator hiddenSmallView"></div>
        ${toolbarButton(['secondaryToolbarToggle', 36, 'tools', 'Tools', 'Tools'], COLLAPSED)}
      </div>
      <div data-id="toolbarViewerMiddle">
        <div class="splitToolbarButton">
          ${toolbarButton(['zoomOut', 21, 'zoom_out', 'Zoom Out', 'Zoom Out', 'zoomOut'])}
          ${BUTTON_SEPARATOR}
          ${toolbarButton(['zoomIn', 22, 'zoom_in', 'Zoom In', 'Zoom In', 'zoomIn'])}
        </div>
        <span data-id="scaleSelectContainer" class="dropdownToolbarButton">
          <select data-id="scaleSelect" title="Zoom" tabindex="23" data-l10n-id="zoom">
            <option data-id="pageAutoOption" title="" value="auto" selected data-l10n-id="page_scale_auto">Automatic Zoom</option>
            <option data-id="pageActualOption" title="" value="page-actual" data-l10n-id="page_scale_actual">Actual Size</option>
            <option data-id="pageFitOption" title="" value="page-fit" data-l10n-id="page_scale_fit">Page Fit</option>
            <option data-id="pageWidthOption" title="" value="page-width" data-l10n-id="page_scale_width">Page Width</option>
            <option data-id="customScaleOption" title="" value="custom" disabled hidden></option>
            ${[50, 75, 100, 125, 150, 200, 300, 400].map(percentOption).join('')}
          </select>
        </span>
      </div>
    </div>
    <div data-id="loadingBar"><div class="progress"><div class="glimmer"></div></div></div>
  </div>
</div>`

const errorBar = `
<div data-id="errorWrapper" role="alert" hidden>
  <div data-id="errorMessageLeft">
    <span data-id="errorMessage"></span>
    <button type="button" data-id="errorShowMore" data-l10n-id="error_more_info">More Information</button>
    <button type="button" data-id="errorShowLess" data-l10n-id="error_less_info" hidden>Less Information</button>
  </div>
  <div data-id="errorMessageRight">
    <button type="button" data-id="errorClose" data-l10n-id="error_close">Close</button>
  </div>
  <div class="clearBoth"></div>
  <textarea data-id="errorMoreInfo" hidden readonly></textarea>
</div>`

const dialogs = `
<div data-id="overlayContainer" class="hidden">
  <div data-id="passwordOverlay" class="container hidden">
    <div class="dialog" role="dialog">
      <div class="row"><p data-id="passwordText" data-l10n-id="password_label">Enter the password to open this PDF file:</p></div>
      <div class="row"><input type="password" data-id="password" class="toolbarField" autocomplete="off"></div>
      <div class="buttonRow">
        ${dialogButton('passwordCancel', 'password_cancel', 'Cancel')}
        ${dialogButton('passwordSubmit', 'password_ok', 'OK')}
      </div>
    </div>
  </div>
  <div data-id="documentPropertiesOverlay" class="container hidden">
    <div class="dialog" role="dialog">
      ${property('fileName', 'file_name', 'File name:')}
      ${property('fileSize', 'file_size', 'File size:')}
      <div class="separator"></div>
      ${property('title', 'title', 'Title:')}
      ${property('author', 'author', 'Author:')}
      ${property('subject', 'subject', 'Subject:')}
      ${property('keywords', 'keywords', 'Keywords:')}
      ${property('creationDate', 'creation_date', 'Creation Date:')}
      ${property('modificationDate', 'modification_date', 'Modification Date:')}
      ${property('creator', 'creator', 'Creator:')}
      <div class="separator"></div>
      ${property('producer', 'producer', 'PDF Producer:')}
      ${property('version', 'version', 'PDF Version:')}
      ${property('pageCount', 'page_count', 'Page Count:')}
      ${property('pageSize', 'page_size', 'Page Size:')}
      <div class="separator"></div>
      ${property('linearized', 'linearized', 'Fast Web View:')}
      <div class="buttonRow">${dialogButton('documentPropertiesClose', 'document_properties_close', 'Close')}</div>
    </div>
  </div>
  <div data-id="printServiceOverlay" class="container hidden">
    <div class="dialog" role="dialog">
      <div class="row"><span data-l10n-id="print_progress_message">Preparing document for printing…</span></div>
      <div class="row">
        <progress value="0" max="100"></progress>
        <span class="relative-progress" data-l10n-id="print_progress_percent" data-l10n-args='{"progress":0}'>0%</span>
      </div>
      <div class="buttonRow">${dialogButton('printCancel', 'print_progress_close', 'Cancel')}</div>
    </div>
  </div>
</div>`

/** The elements of one viewer, to be inserted into its container. */
export const viewerTemplate = `
<div data-id="outerContainer">
  ${sidebar}
  <div data-id="mainContainer">
    ${findBar}
    ${secondaryToolbar}
    ${toolbar}
    <div data-id="viewerContainer" tabindex="0"><div data-id="viewer" class="pdfViewer"></div></div>
    ${errorBar}
  </div>
  ${dialogs}
</div>
<div data-id="printContainer"></div>`
