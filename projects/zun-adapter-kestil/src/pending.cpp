// Stands in until curves are sampled and drawn.
#include "zun-adapter-kestil/src/plot_1d.hpp"

namespace zun_adapter_kestil {

std::expected<std::string, PlotAdapterError> plot_1d_svg(morvex_engine::Session&, morvex_types::TermId,
                                                         std::string_view, morvex_engine::plot::SampleOptions, double,
                                                         double) {
  return std::unexpected(PlotAdapterError{PlotAdapterError::Plot("plot: drawing is not built yet")});
}

}  // namespace zun_adapter_kestil
