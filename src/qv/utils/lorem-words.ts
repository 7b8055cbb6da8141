/** Latin words for placeholder texts, in alphabetical order. */
export const LOREM_WORDS: readonly string[] = `
  acuta acutae acutis acutos acutum acutus adulta adultae adultis adultos adultum adultus aequa aequae aequis aequos
  aequum aequus alba albae albis albos album albus alta altae altis altos altum altus amica amicae amicis amicos
  amicum amicus ampla amplae amplis amplos amplum amplus antiqua antiquae antiquis antiquos antiquum antiquus apta
  aptae aptis aptos aptum aptus ardua arduae arduis arduos arduum arduus aurea aureae aureis aureos aureum aureus
  avida avidae avidis avidos avidum avidus beata beatae beatis beatos beatum beatus benigna benignae benignis benignos
  benignum benignus blanda blandae blandis blandos blandum blandus bona bonae bonis bonos bonum bonus candida candidae
  candidis candidos candidum candidus certa certae certis certos certum certus clara clarae claris claros clarum
  clarus commoda commodae commodis commodos commodum commodus cruda crudae crudis crudos crudum crudus cuncta cunctae
  cunctis cunctos cunctum cunctus curva curvae curvis curvos curvum curvus densa densae densis densos densum densus
  digna dignae dignis dignos dignum dignus diversa diversae diversis diversos diversum diversus docta doctae doctis
  doctos doctum doctus dura durae duris duros durum durus fervida fervidae fervidis fervidos fervidum fervidus fida
  fidae fidis fidos fidum fidus firma firmae firmis firmos firmum firmus flava flavae flavis flavos flavum flavus
  gelida gelidae gelidis gelidos gelidum gelidus grata gratae gratis gratos gratum gratus humana humanae humanis
  humanos humanum humanus ignota ignotae ignotis ignotos ignotum ignotus iusta iustae iustis iustos iustum iustus
  laeta laetae laetis laetos laetum laetus larga largae largis largos largum largus lata latae latis latos latum latus
  lenta lentae lentis lentos lentum lentus longa longae longis longos longum longus lucida lucidae lucidis lucidos
  lucidum lucidus magna magnae magnis magnos magnum magnus matura maturae maturis maturos maturum maturus mira mirae
  miris miros mirum mirus multa multae multis multos multum multus nitida nitidae nitidis nitidos nitidum nitidus nova
  novae novis novos novum novus obscura obscurae obscuris obscuros obscurum obscurus optima optimae optimis optimos
  optimum optimus parva parvae parvis parvos parvum parvus placida placidae placidis placidos placidum placidus plana
  planae planis planos planum planus plena plenae plenis plenos plenum plenus prima primae primis primos primum primus
  propria propriae propriis proprios proprium proprius pura purae puris puros purum purus quieta quietae quietis
  quietos quietum quietus rapida rapidae rapidis rapidos rapidum rapidus rara rarae raris raros rarum rarus recta
  rectae rectis rectos rectum rectus robusta robustae robustis robustos robustum robustus sana sanae sanis sanos sanum
  sanus secura securae securis securos securum securus serena serenae serenis serenos serenum serenus solida solidae
  solidis solidos solidum solidus subita subitae subitis subitos subitum subitus tacita tacitae tacitis tacitos
  tacitum tacitus tarda tardae tardis tardos tardum tardus tota totae totis totos totum totus tranquilla tranquillae
  tranquillis tranquillos tranquillum tranquillus tuta tutae tutis tutos tutum tutus ultima ultimae ultimis ultimos
  ultimum ultimus vacua vacuae vacuis vacuos vacuum vacuus valida validae validis validos validum validus varia variae
  variis varios varium varius vasta vastae vastis vastos vastum vastus vera verae veris veros verum verus viva vivae
  vivis vivos vivum
`
  .trim()
  .split(/\s+/);
