import type { EventBus } from './library/EventBus'

function findElement<Found extends Element>(root: Element, dataId: string): Found {
  const element = root.querySelector<Found>(`[data-id="${dataId}"]`)
  if (!element) throw new Error(`The viewer's template has no element "${dataId}"`)
  return element
}

function findElements(container: HTMLElement) {
  const outerContainer = findElement<HTMLDivElement>(container, 'outerContainer')
  const element = (dataId: string) => findElement<HTMLElement>(outerContainer, dataId)
  const div = (dataId: string) => findElement<HTMLDivElement>(outerContainer, dataId)
  const button = (dataId: string) => findElement<HTMLButtonElement>(outerContainer, dataId)
  const input = (dataId: string) => findElement<HTMLInputElement>(outerContainer, dataId)
  const link = (dataId: string) => findElement<HTMLAnchorElement>(outerContainer, dataId)

  return {
    appContainer: container,
    /** The scrolling element. The names are crossed: its data-id is "viewerContainer". */
    mainContainer: div('viewerContainer'),
    /** The holder of the pages, data-id "viewer". */
    viewerContainer: div('viewer'),
    toolbar: {
      container: div('toolbarViewer'),
      numPages: element('numPages'),
      pageNumber: input('pageNumber'),
      scaleSelect: findElement<HTMLSelectElement>(outerContainer, 'scaleSelect'),
      customScaleOption: findElement<HTMLOptionElement>(outerContainer, 'customScaleOption'),
      previous: button('previous'),
      next: button('next'),
      zoomIn: button('zoomIn'),
      zoomOut: button('zoomOut'),
      viewFind: button('viewFind'),
      openFile: button('openFile'),
      print: button('print'),
      presentationModeButton: button('presentationMode'),
      download: button('download'),
      viewBookmark: link('viewBookmark'),
    },
    secondaryToolbar: {
      toolbar: div('secondaryToolbar'),
      toggleButton: button('secondaryToolbarToggle'),
      toolbarButtonContainer: div('secondaryToolbarButtonContainer'),
      presentationModeButton: button('secondaryPresentationMode'),
      openFileButton: button('secondaryOpenFile'),
      printButton: button('secondaryPrint'),
      downloadButton: button('secondaryDownload'),
      viewBookmarkButton: link('secondaryViewBookmark'),
      firstPageButton: button('firstPage'),
      lastPageButton: button('lastPage'),
      pageRotateCwButton: button('pageRotateCw'),
      pageRotateCcwButton: button('pageRotateCcw'),
      cursorSelectToolButton: button('cursorSelectTool'),
      cursorHandToolButton: button('cursorHandTool'),
      scrollPageButton: button('scrollPage'),
      scrollVerticalButton: button('scrollVertical'),
      scrollHorizontalButton: button('scrollHorizontal'),
      scrollWrappedButton: button('scrollWrapped'),
      spreadNoneButton: button('spreadNone'),
      spreadOddButton: button('spreadOdd'),
      spreadEvenButton: button('spreadEven'),
      documentPropertiesButton: button('documentProperties'),
    },
    sidebar: {
      outerContainer,
      viewerContainer: div('viewerContainer'),
      toggleButton: button('sidebarToggle'),
      thumbnailButton: button('viewThumbnail'),
      outlineButton: button('viewOutline'),
      attachmentsButton: button('viewAttachments'),
      layersButton: button('viewLayers'),
      thumbnailView: div('thumbnailView'),
      outlineView: div('outlineView'),
      attachmentsView: div('attachmentsView'),
      layersView: div('layersView'),
      outlineOptionsContainer: div('outlineOptionsContainer'),
      currentOutlineItemButton: button('currentOutlineItem'),
    },
    sidebarResizer: { outerContainer, resizer: div('sidebarResizer') },
    findBar: {
      bar: div('findbar'),
      toggleButton: button('viewFind'),
      findField: input('findInput'),
      highlightAllCheckbox: input('findHighlightAll'),
      caseSensitiveCheckbox: input('findMatchCase'),
      matchDiacriticsCheckbox: input('findMatchDiacritics'),
      entireWordCheckbox: input('findEntireWord'),
      findMsg: element('findMsg'),
      findResultsCount: element('findResultsCount'),
      findPreviousButton: button('findPrevious'),
      findNextButton: button('findNext'),
    },
    passwordOverlay: {
      overlayName: 'passwordOverlay',
      container: div('passwordOverlay'),
      label: element('passwordText'),
      input: input('password'),
      submitButton: button('passwordSubmit'),
      cancelButton: button('passwordCancel'),
    },
    documentProperties: {
      overlayName: 'documentPropertiesOverlay',
      container: div('documentPropertiesOverlay'),
      closeButton: button('documentPropertiesClose'),
      fields: {
        fileName: element('fileNameField'),
        fileSize: element('fileSizeField'),
        title: element('titleField'),
        author: element('authorField'),
        subject: element('subjectField'),
        keywords: element('keywordsField'),
        creationDate: element('creationDateField'),
        modificationDate: element('modificationDateField'),
        creator: element('creatorField'),
        producer: element('producerField'),
        version: element('versionField'),
        pageCount: element('pageCountField'),
        pageSize: element('pageSizeField'),
        linearized: element('linearizedField'),
      },
    },
    errorWrapper: {
      container: div('errorWrapper'),
      errorMessage: element('errorMessage'),
      closeButton: button('errorClose'),
      errorMoreInfo: findElement<HTMLTextAreaElement>(outerContainer, 'errorMoreInfo'),
      moreInfoButton: button('errorShowMore'),
      lessInfoButton: button('errorShowLess'),
    },
    printContainer: findElement<HTMLDivElement>(outerContainer.parentElement ?? container, 'printContainer'),
    printServiceOverlay: div('printServiceOverlay'),
    openFileInputName: 'fileInput',
    debuggerScriptPath: './debugger.js',
  }
}

export interface ViewerConfiguration extends ReturnType<typeof findElements> {
  /** The bus that the application is to use; without one it makes its own. */
  eventBus?: EventBus
}

/** Finds the elements of the viewer whose template was inserted into `container`. */
export function getViewerConfiguration(container: HTMLElement): ViewerConfiguration {
  return findElements(container)
}
