import type { Template } from 'qv/core/template';

/** Importing this module defines every template of the app, so import it on demand only. */
export const templates = import.meta.glob<Template>('../../templates/**/*.html', { eager: true, import: 'default' });
