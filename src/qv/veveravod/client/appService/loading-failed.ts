/*
 * Chooses the text for a failed load once, when the module is first evaluated, from the language
 * that the browser reports at that moment. A later change of language does not alter the constant.
 */
import { type Language, languageOf } from 'platform/languages';

/**
 * The Record type demands a text for each Language, so the lookup below needs no fallback.
 */
const WORDS: Record<Language, string> = {
  en: 'Loading failed. Check your connection and reload the page.',
  de: 'Laden fehlgeschlagen. Prüfen Sie die Verbindung und laden Sie die Seite neu.',
  es: 'Error al cargar. Compruebe la conexión y recargue la página.',
  fr: 'Échec du chargement. Vérifiez la connexion et rechargez la page.',
  it: 'Caricamento non riuscito. Controlla la connessione e ricarica la pagina.',
  ja: '読み込めませんでした。接続を確認してページを再読み込みしてください。',
  ko: '불러오지 못했습니다. 연결을 확인하고 페이지를 새로 고치세요.',
  pt: 'Falha ao carregar. Verifique a conexão e recarregue a página.',
  ru: 'Ошибка загрузки. Проверьте подключение и обновите страницу.',
  tr: 'Yüklenemedi. Bağlantınızı kontrol edip sayfayı yenileyin.',
  zh: '加载失败。请检查连接并重新加载页面。',
  'zh-tw': '載入失敗。請檢查連線並重新載入頁面。',
};

/** Apart from the launcher's other words, because the start pages carry these within themselves. */
export const LOADING_FAILED = WORDS[languageOf(navigator.language)];
