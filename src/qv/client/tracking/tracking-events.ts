/** The words of the tracked events. */
export const TrackingEvents = {
  CATEGORY: { TOUR: 'Tour' },
  ACTION: { CLOSED: 'Closed' },
  LABEL: { PAGE: 'Page', SAMPLES_BUTTON: 'Samples Button', GET_STARTED_BUTTON: 'Get Started Button' },
} as const;
