import { type Language, languageOf } from 'platform/languages';

type Words = [cancel: string, confirm: string, close: string, unreachable: string, openOutside: string];

const WORDS: Record<Language, Words> = {
  en: ['Cancel', 'OK', 'Close', 'The page cannot be reached.', 'Continue in the browser'],
  de: ['Abbrechen', 'OK', 'Schließen', 'Die Seite ist nicht erreichbar.', 'Im Browser fortfahren'],
  es: ['Cancelar', 'Aceptar', 'Cerrar', 'No se puede acceder a la página.', 'Continuar en el navegador'],
  fr: ['Annuler', 'OK', 'Fermer', 'La page est inaccessible.', 'Continuer dans le navigateur'],
  it: ['Annulla', 'OK', 'Chiudi', 'Impossibile raggiungere la pagina.', 'Continua nel browser'],
  ja: ['キャンセル', 'OK', '閉じる', 'ページにアクセスできません。', 'ブラウザで続ける'],
  ko: ['취소', '확인', '닫기', '페이지에 연결할 수 없습니다.', '브라우저에서 계속'],
  pt: ['Cancelar', 'OK', 'Fechar', 'Não é possível acessar a página.', 'Continuar no navegador'],
  ru: ['Отмена', 'ОК', 'Закрыть', 'Страница недоступна.', 'Продолжить в браузере'],
  tr: ['İptal', 'Tamam', 'Kapat', 'Sayfaya ulaşılamıyor.', 'Tarayıcıda devam et'],
  zh: ['取消', '确定', '关闭', '无法访问该页面。', '在浏览器中继续'],
  'zh-tw': ['取消', '確定', '關閉', '無法連上該頁面。', '在瀏覽器中繼續'],
};

const [cancel, confirm, close, unreachable, openOutside] = WORDS[languageOf(navigator.language)];

/** The device's own dialogs speak the device's language, and know nothing of the app's string bundles. */
export const words = { cancel, confirm, close, unreachable, openOutside };
