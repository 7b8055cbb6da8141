/** How the user has arranged a table block. */
export class TableBlockState {
  /** Whether data bars show as bars or as values. */
  showBars?: boolean | null = true;
  keyColumnExpanded?: boolean | null = false;
  scrollY?: number | null = 0;
}
