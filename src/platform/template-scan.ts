import { toModuleId } from './module-id.ts';

const TEMPLATE_TAG = /\{\^?\{.*?\}\}/gs;
const TMPL_ATTRIBUTE = /\btmpl\s*=\s*(["'])(.*?)\1/g;
const LAST_CLASS_NAME = /<qv_Class.*className=(["'])(.*?)\1/i;

/** What a template needs before it can render. Both lists are in order of mention and keep duplicates. */
export interface TemplateDependencies {
  /** Names of sub-templates. */
  templates: string[];
  /** Module ids of the classes that its markup builds, one per line at most. */
  classes: string[];
}

/** Reads the dependencies off a template's text. Serves the build as well as the page. */
export function scanTemplate(text: string): TemplateDependencies {
  const tags = text.match(TEMPLATE_TAG) ?? [];
  const templates = tags.flatMap((tag) => Array.from(tag.matchAll(TMPL_ATTRIBUTE), (match) => match[2]));
  const classNames = text.split('\n').flatMap((line) => LAST_CLASS_NAME.exec(line)?.[2] ?? []);
  return {
    templates: templates.filter((name) => !name.includes('#')),
    // A class name that is filled in while rendering cannot be known beforehand.
    classes: classNames.filter((name) => !name.includes('{{')).map(toModuleId),
  };
}
